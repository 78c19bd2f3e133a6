/*
 * Renders a tab list in a row or a column; the panels belong to the host. Clicks and the keys
 * handled by `tabListKeys` both report through `onSelect`, and the host answers with a new
 * `activeId`. Only the active tab is in the Tab order, so `activeId` must be among `tabs` for the
 * keyboard to get in.
 */
import { cn } from '../cn';
import { Icon, type IconSource } from '../display/Icon';
import type { Orientation } from './rovingIndex';
import { tabListKeys } from './tabListKeys';

export interface Tab<Id extends string = string> {
  /**
   * Must be unique in the list, as it serves as React key and as part of the element id.
   */
  id: Id;
  label: string;
  icon?: IconSource;
  /** Its `data-tour` anchor. */
  anchor?: string;
}

/**
 * In a row, `-mb-px` lays the tab's underline over the border of the list. The transparent border
 * holds its space, so selecting a tab shifts nothing.
 */
const LOOK = {
  horizontal: {
    list: 'gap-4 border-b',
    tab: '-mb-px h-9 gap-1.5 border-b-2 border-transparent aria-selected:border-focus',
  },
  vertical: {
    list: 'flex-col gap-0.5',
    tab: 'h-8.5 gap-2.5 rounded-md px-2.5 hover:bg-hover aria-selected:bg-pressed',
  },
};

interface TabsProps<Id extends string> {
  tabs: readonly Tab<Id>[];
  activeId: Id;
  onSelect(id: Id): void;
  ariaLabel: string;
  /**
   * Sets the layout and also which arrow keys work: left and right in a row, up and down in a
   * column.
   */
  orientation?: Orientation;
  /** Gives each tab the id `<prefix>-tab-<id>`, and points the active one at `<prefix>-panel-<id>`. */
  idPrefix?: string;
  className?: string;
}

export function Tabs<Id extends string>({
  tabs,
  activeId,
  onSelect,
  ariaLabel,
  orientation = 'horizontal',
  idPrefix,
  className,
}: TabsProps<Id>) {
  const ids = tabs.map((tab) => tab.id);

  // With the prefix "settings" and an active tab "audio", the button has the id
  // "settings-tab-audio" and controls "settings-panel-audio". Without a prefix both attributes are
  // left out.
  return (
    <div
      role="tablist"
      aria-label={ariaLabel}
      aria-orientation={orientation}
      onKeyDown={tabListKeys(ids, activeId, onSelect, orientation)}
      className={cn('flex', LOOK[orientation].list, className)}
    >
      {tabs.map(({ id, label, icon, anchor }) => (
        <button
          key={id}
          id={idPrefix && `${idPrefix}-tab-${id}`}
          type="button"
          role="tab"
          aria-selected={id === activeId}
          aria-controls={idPrefix && id === activeId ? `${idPrefix}-panel-${id}` : undefined}
          tabIndex={id === activeId ? 0 : -1}
          data-tour={anchor}
          onClick={() => onSelect(id)}
          className={cn(
            'flex min-w-0 items-center text-control font-medium text-secondary transition-colors hover:text-primary aria-selected:text-primary',
            LOOK[orientation].tab,
          )}
        >
          {icon && <Icon icon={icon} size="sm" className={cn(id === activeId && 'text-accent-text')} />}
          <span className="truncate">{label}</span>
        </button>
      ))}
    </div>
  );
}
