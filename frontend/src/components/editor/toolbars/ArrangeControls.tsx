/*
 * Renders the closing part of a toolbar, with two menus around a slot for the caller's own
 * controls. Both menus are tables of MenuAction drawn by the same ActionMenu, which runs the
 * chosen action and then closes its flyout. No node is passed in anywhere: the commands are called
 * without one and find their own target. The tables are built once, when the module loads, so
 * anything that depends on the selection has to be asked for at render time.
 */
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignHorizontalSpaceAround,
  AlignStartHorizontal,
  AlignStartVertical,
  AlignVerticalSpaceAround,
  Layers,
  type LucideIcon,
  Trash2,
} from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { MenuItem, MenuSeparator } from '@/components/ui';
import {
  alignSelection,
  distributeSelection,
  layerOrderActions,
} from '@/services/editor/commands/arrangeCommands';
import { deleteNodes } from '@/services/editor/commands/nodeCommands';
import { shortcutKeysFor } from '@/utils/editor/shortcuts';
import { FlyoutButton } from '../controls/FlyoutButton';
import { ORDER_ICONS } from '../controls/orderIcons';
import { ToolbarGroup, ToolbarSeparator } from '../controls/ToolbarFrame';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';

/**
 * One row of a menu. The label doubles as the React key, so it must be unique within its list.
 */
interface MenuAction {
  label: string;
  icon: LucideIcon;
  /**
   * Only displayed beside the label; the menu itself listens for no key.
   */
  shortcut?: string;
  /**
   * Draws a separator above this row.
   */
  startsGroup?: boolean;
  run(): void;
  /** Offered always when absent. */
  hasEffect?(): boolean;
}

/**
 * The icon names tell which way the guide line runs, not which way things move. Aligning left
 * lines the elements up on a vertical line, hence AlignStartVertical for 'left' and
 * AlignStartHorizontal for 'top'.
 */
const ALIGN_ACTIONS: MenuAction[] = [
  { label: 'Align left', icon: AlignStartVertical, run: () => alignSelection('left') },
  { label: 'Centre', icon: AlignCenterVertical, run: () => alignSelection('centerX') },
  { label: 'Align right', icon: AlignEndVertical, run: () => alignSelection('right') },
  { label: 'Align top', icon: AlignStartHorizontal, run: () => alignSelection('top') },
  { label: 'Middle', icon: AlignCenterHorizontal, run: () => alignSelection('centerY') },
  { label: 'Align bottom', icon: AlignEndHorizontal, run: () => alignSelection('bottom') },
  {
    label: 'Space evenly across',
    icon: AlignHorizontalSpaceAround,
    startsGroup: true,
    run: () => distributeSelection('x'),
  },
  { label: 'Space evenly down', icon: AlignVerticalSpaceAround, run: () => distributeSelection('y') },
];

/**
 * The function run carries hasEffect as a property. It is passed on uncalled, so that the menu
 * asks it when drawn and gets an answer for the selection of that moment. The separator belongs to
 * bringToFront and moves with it if the order of layerOrderActions changes.
 */
const ORDER_ACTIONS: MenuAction[] = layerOrderActions.map(({ id, label, run }) => ({
  label,
  run,
  hasEffect: run.hasEffect,
  icon: ORDER_ICONS[id],
  shortcut: shortcutKeysFor(id),
  startsGroup: id === 'bringToFront',
}));

/**
 * Everything but the actions goes to the flyout button unchanged. A row is disabled only when
 * hasEffect returns exactly false; with no such function the optional call gives undefined and the
 * row stays enabled.
 */
function ActionMenu({
  actions,
  ...button
}: {
  actions: MenuAction[];
  icon: LucideIcon;
  ariaLabel: string;
  dataTour?: string;
}) {
  return (
    <FlyoutButton {...button} role="menu" width={224}>
      {(close) =>
        actions.map(({ label, icon, shortcut, startsGroup, run, hasEffect }) => (
          <Fragment key={label}>
            {startsGroup && <MenuSeparator />}
            <MenuItem
              icon={icon}
              trailing={shortcut}
              disabled={hasEffect?.() === false}
              onClick={() => {
                run();
                close();
              }}
            >
              {label}
            </MenuItem>
          </Fragment>
        ))
      }
    </FlyoutButton>
  );
}

/** How every toolbar ends: aligning, what the toolbar adds, layer order and deleting. */
export function ArrangeControls({
  canDelete = true,
  children,
}: {
  /**
   * Turning this off removes the separator before the button as well.
   */
  canDelete?: boolean;
  /**
   * Placed between the Align menu and the layer menu.
   */
  children: ReactNode;
}) {
  // Deleting is wrapped in an arrow function so that the click event does not reach deleteNodes as
  // an argument.
  return (
    <>
      <ToolbarSeparator />
      <ToolbarGroup>
        <ActionMenu
          icon={AlignStartVertical}
          ariaLabel="Align"
          dataTour="preseteditor.align"
          actions={ALIGN_ACTIONS}
        />
        {children}
        <ActionMenu icon={Layers} ariaLabel="Layer options" actions={ORDER_ACTIONS} />
        {canDelete && (
          <>
            <ToolbarSeparator />
            <ToolbarIconButton
              icon={Trash2}
              ariaLabel="Delete element"
              tooltip="Delete"
              onClick={() => deleteNodes()}
              className="enabled:hover:text-error"
            />
          </>
        )}
      </ToolbarGroup>
    </>
  );
}
