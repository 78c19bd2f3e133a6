/*
 * Holds the toolbars for two selections that get no controls for a particular kind of node:
 * several nodes at once, and a single locked node. The first works through editor commands and
 * store selectors, and sets one opacity on all its nodes in a single update. The second changes
 * its node through onChange, and only to unlock it. Both shorten their caption when the toolbar is
 * vertical, while screen readers still get the words.
 */
import type { PresetNode } from '@shared/presets/node';
import { Copy, Group, Lock, LockOpen, Ungroup } from 'lucide-react';
import { Icon } from '@/components/ui';
import { groupSelection, ungroupSelection } from '@/services/editor/commands/arrangeCommands';
import { duplicateNodes, updateNodes } from '@/services/editor/commands/nodeCommands';
import { selectCanGroup, selectCanUngroup } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { isThemeNode } from '@/utils/editor/document/themeNodes';
import { shortcutTooltip } from '@/utils/editor/shortcuts';
import type { NodeControlProps } from '../controls/nodeControl';
import { takeUndoStep } from '../controls/sliderDrag';
import { ToolbarSeparator } from '../controls/ToolbarFrame';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { useIsToolbarVertical } from '../controls/toolbarDock';
import { ArrangeControls } from './ArrangeControls';
import { OpacityPopover } from './OpacityPopover';

const CAPTION = 'flex h-8 shrink-0 items-center gap-1.5 px-2 text-control font-medium';

/** A word that a vertical toolbar has no room to show. */
function Word({ children }: { children: string }) {
  // The text stays in the document under sr-only, so a vertical toolbar hides it from sight but
  // not from assistive technology.
  return <span className={useIsToolbarVertical() ? 'sr-only' : undefined}>{children}</span>;
}

export function MultiSelectToolbar({ nodes }: { nodes: readonly PresetNode[] }) {
  const canGroup = useEditorStore(selectCanGroup);
  const canUngroup = useEditorStore(selectCanUngroup);
  // A node without an opacity counts as 1: values of 1, none and 0.4 give 2.4 / 3 = 0.8. The list
  // must not be empty, as 0 / 0 would give NaN.
  const meanOpacity = nodes.reduce((sum, { opacity = 1 }) => sum + opacity, 0) / nodes.length;

  function setOpacity(opacity: number) {
    // Each node gets the same absolute value, so differences between them are gone after the first
    // change; the mean is only where the control starts.
    const updates = nodes.map(({ id }) => ({ id, changes: { opacity } }));
    // One call carries the changes for all nodes, with the outcome of takeUndoStep beside them,
    // rather than one call for each node.
    updateNodes(updates, takeUndoStep());
  }

  return (
    <>
      <span className={`${CAPTION} text-accent-text`}>
        {nodes.length} <Word>selected</Word>
      </span>
      <ToolbarSeparator />
      <ToolbarIconButton
        icon={Copy}
        ariaLabel="Duplicate elements"
        tooltip="Duplicate"
        label="Duplicate"
        onClick={() => duplicateNodes()}
      />
      <OpacityPopover value={meanOpacity} onChange={setOpacity} />
      <ArrangeControls>
        {canGroup && (
          <ToolbarIconButton
            icon={Group}
            ariaLabel="Group"
            label="Group"
            keepsLabel
            tooltip={shortcutTooltip('group', 'Group')}
            dataTour="preseteditor.group"
            onClick={groupSelection}
          />
        )}
        {canUngroup && (
          <ToolbarIconButton
            icon={Ungroup}
            ariaLabel="Ungroup"
            label="Ungroup"
            keepsLabel
            tooltip={shortcutTooltip('ungroup', 'Ungroup')}
            dataTour="preseteditor.ungroup"
            onClick={ungroupSelection}
          />
        )}
      </ArrangeControls>
    </>
  );
}

export function LockedToolbar({ node, onChange }: NodeControlProps) {
  // A theme node gets a different caption and no unlock button, so this toolbar offers no way to
  // change it.
  const isOfTheme = isThemeNode(node);
  const caption = isOfTheme ? 'Part of the theme' : 'Locked';

  // The tooltip repeats the caption only in a vertical toolbar, where the caption itself is out of
  // sight.
  return (
    <>
      <span
        data-tooltip={useIsToolbarVertical() ? caption : undefined}
        className={`${CAPTION} text-secondary`}
      >
        <Icon icon={Lock} size={14} />
        <Word>{caption}</Word>
      </span>
      {!isOfTheme && (
        <>
          <ToolbarSeparator />
          <ToolbarIconButton
            icon={LockOpen}
            ariaLabel="Unlock"
            label="Unlock"
            keepsLabel
            dataTour="preseteditor.unlock"
            onClick={() => onChange({ locked: false })}
          />
        </>
      )}
    </>
  );
}
