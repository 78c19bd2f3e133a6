/*
 * Draws a floating menu from a list of entries and nests another instance of itself for the open
 * submenu. A row's index in the filtered list, written as a string, is its id: the hover state
 * stores it as openId, the row's element carries it in a data attribute, and both the row and its
 * element are found again by it. Keys that concern submenus are handled here, and the rest go on
 * to the roving navigation. A nested panel receives its parent's leave as onClose, so choosing an
 * item closes the levels outward until the outermost onClose runs.
 */
import {
  autoUpdate,
  flip,
  offset,
  type Placement,
  type ReferenceType,
  shift,
  useFloating,
  useMergeRefs,
} from '@floating-ui/react';
import { ChevronRight } from 'lucide-react';
import { type ComponentProps, type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { cn } from '../cn';
import { Icon } from '../display/Icon';
import { restoreFocus } from '../layers/focusTrap';
import { FLOATING_PANEL } from '../layers/Popover';
import { MenuHeader, MenuItem, type MenuItemLook, MenuSeparator } from './MenuItem';
import { useMenuKeyboardNavigation } from './useMenuKeyboardNavigation';
import { useSubmenuHover } from './useSubmenuHover';

interface MenuAction extends MenuItemLook {
  /**
   * An action carries no type, so once separators and headers are ruled out by type, TypeScript
   * narrows a row to an action.
   */
  type?: undefined;
  label: string;
  onSelect?(): void;
  /** Makes the row open a submenu. */
  items?: readonly MenuEntry[];
  /** For an action that is often repeated. */
  keepsOpen?: boolean;
  dataTour?: string;
  className?: string;
}

type MenuRow = MenuAction | { type: 'separator' } | { type: 'header'; label: string };

/** `false` and nothing are skipped, so an entry can be written as `condition && { … }`. */
export type MenuEntry = MenuRow | false | null | undefined;

/** Drops skipped entries, and the separators that they leave doubled or dangling. */
function visibleRows(entries: readonly MenuEntry[]): MenuRow[] {
  const rows = entries.filter((entry): entry is MenuRow => Boolean(entry));
  const isContent = (row?: MenuRow) => row !== undefined && row.type !== 'separator';

  // A separator stays only with content right after it and some content before it. For [separator,
  // A, separator, separator, B, separator] the result is [A, separator, B]: the first has nothing
  // before it, the second of the four is followed by another separator, and the last is followed
  // by nothing. Headers count as content.
  return rows.filter(
    (row, index) => isContent(row) || (isContent(rows[index + 1]) && rows.slice(0, index).some(isContent)),
  );
}

interface MenuPanelProps extends Pick<ComponentProps<'div'>, 'onPointerEnter' | 'onPointerLeave'> {
  items: readonly MenuEntry[];
  anchor: ReferenceType;
  placement: Placement;
  ariaLabel: string;
  takesFocus: boolean;
  /** Closes the whole menu. */
  onClose(): void;
  /** Given to a submenu: closes it alone. */
  onBack?(): void;
}

export function MenuPanel({
  items,
  anchor,
  placement,
  ariaLabel,
  takesFocus,
  onClose,
  onBack,
  ...hover
}: MenuPanelProps) {
  const panelRef = useRef<HTMLDivElement>(null);
  const submenu = useSubmenuHover();
  // Decides whether an open submenu takes the focus. A key that opens one sets it, and moving the
  // pointer over this panel's rows clears it, so a submenu opened by hovering leaves the focus
  // alone.
  const [enteredByKey, setEnteredByKey] = useState(false);
  const navigation = useMenuKeyboardNavigation({ panelRef, active: takesFocus, onClose });

  const { refs, floatingStyles } = useFloating({
    placement,
    strategy: 'fixed',
    transform: false,
    middleware: [
      offset(onBack ? { mainAxis: 4, alignmentAxis: -5 } : 4),
      flip({ padding: 8 }),
      shift({ padding: 8, crossAxis: true }),
    ],
    whileElementsMounted: autoUpdate,
  });
  // A layout effect runs before the browser paints, so the reference is already set when the panel
  // is first seen.
  useLayoutEffect(() => refs.setPositionReference(anchor), [refs, anchor]);

  const rows = visibleRows(items);
  // With a null id this looks for a trigger called "null", which no row has, since the ids are
  // indexes.
  const triggerOf = (id: string | null) => panelRef.current?.querySelector(`[data-submenu-trigger="${id}"]`);
  const openRow = rows.find((_, index) => String(index) === submenu.openId);
  // Read from the DOM while rendering. That works because openId starts as null and is set only by
  // events on rows that are already mounted.
  const openTrigger = triggerOf(submenu.openId);

  function leaveSubmenu() {
    // The focus moves while the submenu still exists. Removing a focused element first would drop
    // the focus to the document body.
    restoreFocus(openTrigger);
    submenu.close();
  }

  // A nested panel is a sibling of the element that holds this handler, so its keys do not bubble
  // into the parent's handler and each level handles its own.
  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    // A card behind the menu must not take Enter or an arrow as its own.
    event.stopPropagation();
    const triggerId = event.target instanceof HTMLElement ? event.target.dataset.submenuTrigger : undefined;

    if (triggerId !== undefined && ['ArrowRight', 'Enter', ' '].includes(event.key)) {
      event.preventDefault();
      setEnteredByKey(true);
      // ArrowRight leaves an open submenu open, while Enter and Space switch it. The default is
      // prevented because Enter on a button also makes a click, which would open again what the
      // toggle had just closed.
      (event.key === 'ArrowRight' ? submenu.open : submenu.toggle)(triggerId);
    } else if (event.key === 'ArrowLeft') {
      event.preventDefault();
      // Closes this panel's own submenu if one is open, otherwise this panel through its parent. A
      // top-level panel has no onBack, so there the key does nothing more.
      (openRow ? leaveSubmenu : onBack)?.();
    } else {
      navigation.onKeyDown(event);
    }
  }

  function drawRow(row: MenuRow, index: number) {
    const id = String(index);
    if (row.type === 'separator') return <MenuSeparator key={id} />;
    if (row.type === 'header') return <MenuHeader key={id}>{row.label}</MenuHeader>;

    const { label, onSelect, items: submenuItems, dataTour, keepsOpen, type: _type, ...look } = row;
    const behaviour = submenuItems
      ? {
          'aria-haspopup': true,
          'aria-expanded': submenu.openId === id,
          'data-submenu-trigger': id,
          trailing: <Icon icon={ChevronRight} size={14} />,
          // Opens rather than toggles: a pointer that enters the row has already opened the
          // submenu, and a toggle would close it on the click.
          onClick: () => submenu.open(id),
        }
      : {
          onClick() {
            if (!keepsOpen) navigation.leave();
            onSelect?.();
          },
        };

    return (
      <MenuItem
        key={id}
        data-tour={dataTour}
        {...look}
        {...behaviour}
        {...submenu.triggerProps(submenuItems && !row.disabled ? id : undefined)}
      >
        {label}
      </MenuItem>
    );
  }

  return (
    <div {...hover}>
      <div
        ref={useMergeRefs([panelRef, refs.setFloating])}
        role="menu"
        aria-label={ariaLabel}
        data-floating-panel
        onKeyDown={onKeyDown}
        onPointerMove={() => setEnteredByKey(false)}
        style={floatingStyles}
        className={cn(FLOATING_PANEL, 'max-h-[calc(100vh-16px)] w-max max-w-80 min-w-48 overflow-y-auto p-1')}
      >
        {rows.map(drawRow)}
      </div>

      {openRow && openRow.type === undefined && openRow.items && openTrigger && (
        <MenuPanel
          key={submenu.openId}
          items={openRow.items}
          anchor={openTrigger}
          placement="right-start"
          ariaLabel={openRow.label}
          takesFocus={enteredByKey}
          onClose={navigation.leave}
          onBack={leaveSubmenu}
          {...submenu.panelProps}
        />
      )}
    </div>
  );
}
