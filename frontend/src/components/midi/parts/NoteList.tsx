/*
 * Lays out the list shared by MIDI buttons and lighting rules. NoteList draws the optional
 * headings and the list element, NoteRow fills it with items, and AddButton gives the matching
 * control for adding one. The headings and the rows use the same grid, which keeps them lined up.
 */
import { Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, type ButtonProps, cn } from '@/components/ui';

/**
 * The first two columns share the free space and the last two are fixed, so a long name can't
 * shift the channel or the actions.
 */
const COLUMNS = 'grid grid-cols-[minmax(0,1fr)_minmax(0,1fr)_3.5rem_5.5rem] items-center gap-3 pr-2 pl-4';

interface NoteListProps {
  label: string;
  /**
   * Three headings for four columns: the actions column has none. They are hidden from screen
   * readers, so NoteRow speaks the word "Channel" itself.
   */
  headings?: [string, string, string];
  children: ReactNode;
}

/** The table that buttons and lighting rules share: a name, a note, a channel and what can be done to the row. */
export function NoteList({ label, headings, children }: NoteListProps) {
  return (
    <>
      {headings && (
        <div aria-hidden className={cn(COLUMNS, 'eyebrow h-8')}>
          {headings.map((heading) => (
            <span key={heading}>{heading}</span>
          ))}
        </div>
      )}
      <ul aria-label={label} className="divide-y">
        {children}
      </ul>
    </>
  );
}

interface NoteRowProps {
  name: string;
  note: ReactNode;
  channel: string | number;
  muted?: boolean;
  actions: ReactNode;
  /**
   * Placed under the grid but inside the same list item, so warnings and editors span the full
   * width and still belong to their row.
   */
  children?: ReactNode;
}

export function NoteRow({ name, note, channel, muted, actions, children }: NoteRowProps) {
  return (
    <li className="relative">
      <div className={cn(COLUMNS, 'min-h-10 py-1 text-control', muted ? 'text-tertiary' : 'text-secondary')}>
        <span className={cn(!muted && 'font-medium text-primary')}>{name}</span>
        <span>{note}</span>
        <span className="tabular-nums">
          <span className="sr-only">Channel </span>
          {channel}
        </span>
        <span className="flex items-center justify-end">{actions}</span>
      </div>
      {children}
    </li>
  );
}

/**
 * The button's props are spread last, so a caller can replace the default icon, size or variant.
 */
export function AddButton({ note, ...button }: ButtonProps & { note?: string }) {
  return (
    <div className="flex items-center gap-2 px-1.5 py-1">
      <Button size="sm" variant="text" icon={Plus} {...button} />
      {note && <span className="text-caption text-tertiary">{note}</span>}
    </div>
  );
}
