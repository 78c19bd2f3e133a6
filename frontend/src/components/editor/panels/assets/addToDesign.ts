/*
 * Builds one node with the caller's function and adds it through `addNodes`. The canvas size is
 * read with `getState` at the moment of the call, so it is current and needs no subscription.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { addNodes } from '@/services/editor/commands/nodeCommands';
import { useEditorStore } from '@/stores/editor/editorStore';

export function addToDesign(make: (canvas: CanvasSize) => PresetNode): void {
  addNodes([make(useEditorStore.getState().canvasSize)]);
}
