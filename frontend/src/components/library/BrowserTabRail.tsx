/*
 * Draws the vertical row of library tabs and the coloured highlight behind the open one. It holds
 * no state: the parent says which tab is shown and hears about each press, including a press on
 * the tab that is already open.
 */
import { BookOpen, Images, Music, Presentation } from 'lucide-react';
import { cn, Icon } from '@/components/ui';

/**
 * The order here is the order on screen and also sets where the highlight goes. Each id doubles as
 * the visible label and, in lower case, as the end of the `data-tour` name, so renaming one
 * changes all three.
 */
const TABS = [
  { id: 'Bible', icon: BookOpen, color: 'text-verse' },
  { id: 'Songs', icon: Music, color: 'text-song' },
  { id: 'Slides', icon: Presentation, color: 'text-slide' },
  { id: 'Media', icon: Images, color: 'text-media' },
] as const;

/**
 * Derived from the list, so a new tab widens the type by itself, and code that maps every tab must
 * then handle it.
 */
export type BrowserTabId = (typeof TABS)[number]['id'];

interface BrowserTabRailProps {
  /** Null while the content is folded away. */
  shownTab: BrowserTabId | null;
  onTabChange(tab: BrowserTabId): void;
}

export function BrowserTabRail({ shownTab, onTabChange }: BrowserTabRailProps) {
  // Slides is at index 2, so the highlight moves down by 200% of its own height. That lands on the
  // third button because both are `h-14`; change one height and the other must follow. With no tab
  // shown this is -1, but then the highlight isn't drawn.
  const position = TABS.findIndex(({ id }) => id === shownTab);

  return (
    <div className={cn('shrink-0 bg-surface-2/50 p-1.5', shownTab ? 'w-16 border-r' : 'w-full')}>
      <div role="tablist" aria-label="Library" aria-orientation="vertical" className="relative flex flex-col">
        {shownTab && (
          <span
            aria-hidden
            style={{ translate: `0 ${position * 100}%` }}
            className={cn(
              'absolute inset-x-0 top-0 h-14 rounded-md bg-current/12 transition duration-(--anim-fast) ease-spring',
              TABS[position]?.color,
            )}
          />
        )}

        {TABS.map(({ id, icon, color }) => (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={id === shownTab}
            data-tour={`mediabrowser.tab-${id.toLowerCase()}`}
            onClick={() => onTabChange(id)}
            className={cn(
              'relative flex h-14 flex-col items-center justify-center gap-1 rounded-md text-caption font-medium transition',
              id === shownTab ? color : 'text-tertiary hover:bg-hover hover:text-primary',
            )}
          >
            <Icon icon={icon} size={18} />
            {id}
          </button>
        ))}
      </div>
    </div>
  );
}
