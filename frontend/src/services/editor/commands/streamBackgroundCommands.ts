/*
 * Sets the background of a stream layout: none, a colour band, or a band cloned from the matching
 * main layout. The background is kept as ordinary nodes in the layout, so its type and settings
 * are read back from those nodes and not from a field of their own. A change builds new background
 * nodes, swaps them for the old ones and commits the result to the history.
 */
import { mainLayoutOf } from '@shared/presets/layouts/layoutIds';
import { PresetLayouts } from '@shared/presets/layouts/presetLayouts';
import type { PresetNode } from '@shared/presets/node';
import { currentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import type { StepKind } from '@/utils/editor/document/history';
import {
  buildCloneMainBand,
  type CloneBand,
  defaultCloneBand,
  defaultStreamBandColor,
  isStreamBackgroundNode,
  makeStreamColorNode,
  type StreamBackground,
  streamBackgroundOf,
} from '@/utils/editor/document/streamBackground';
import { commitLayouts } from './historyCommands';
import { withNodes } from './nodeCommands';

/**
 * An empty background removes the present one. The new nodes go ahead of the design nodes, which
 * keep their order among themselves.
 */
function replaceBackground(background: readonly PresetNode[], step?: StepKind): void {
  const design = currentNodes().filter((node) => !isStreamBackgroundNode(node));
  // Ids of background nodes that are about to go must not stay selected, so the selection is cut
  // down to the design nodes.
  const select = useEditorStore.getState().selectedIds.filter((id) => design.some((node) => node.id === id));

  commitLayouts(withNodes([...background, ...design]), { select, step });
}

/**
 * The band is built from the main layout as it stands at this moment. Later edits there do not
 * reach it until it is built again.
 */
function bandOfScreenLayout(band: CloneBand): PresetNode[] {
  const state = useEditorStore.getState();
  const mainNodes = PresetLayouts.getMainNodes(state, mainLayoutOf(state.activeLayout));

  return buildCloneMainBand(mainNodes, band, state.canvasBackground, state.canvasSize);
}

export function setBackgroundType(type: StreamBackground['type']): void {
  const current = streamBackgroundOf(currentNodes());

  if (type === 'clone-main') {
    // Chosen once more, it copies what the screen layout has by now.
    const settings = current.type === type ? current.cloneSettings : defaultCloneBand;
    replaceBackground(bandOfScreenLayout(settings));
  } else if (type !== current.type) {
    // Choosing the present type again does nothing here, which keeps a colour the user picked from
    // falling back to the default.
    replaceBackground(type === 'color' ? [makeStreamColorNode(defaultStreamBandColor)] : []);
  }
}

export function setBackgroundColor(color: string): void {
  // With another type of background the colour is ignored, and does not turn that background into
  // a colour band.
  if (streamBackgroundOf(currentNodes()).type === 'color') replaceBackground([makeStreamColorNode(color)]);
}

/**
 * Changes are laid over the present settings, so a partial change keeps the rest. The band is
 * rebuilt whole, and so picks up edits made to the main layout since. The step tells the history
 * how to record the change.
 */
export function setCloneSettings(changes: Partial<CloneBand>, step?: StepKind): void {
  const background = streamBackgroundOf(currentNodes());
  if (background.type === 'clone-main')
    replaceBackground(bandOfScreenLayout({ ...background.cloneSettings, ...changes }), step);
}
