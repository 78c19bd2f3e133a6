/*
 * Test helpers that put a design of given nodes into the editor. The library is stubbed before the
 * preset is opened, and is returned so that a test can inspect it.
 */
import type { PresetNode } from '@shared/presets/node';
import { presetOf } from '@shared/presets/testing/presetOf';
import { stubPresetLibrary } from '@/stores/presets/testing/stubPresetLibrary';
import { openPreset } from '../editorDocument';

export function shape(id: string, fields?: Partial<PresetNode>): PresetNode {
  return { id, type: 'shape', x: 0.1, y: 0.1, width: 0.2, height: 0.1, fill: '#FFFFFF', ...fields };
}

/** Opens the stored song preset "preset", whose lyrics layout holds these nodes from the bottom up. */
export async function openDesign(...stack: PresetNode[]) {
  // The position in the stack sets the zIndex, but a node that brings its own keeps it, because
  // its fields are spread last.
  const mainNodes = stack.map((node, zIndex) => ({ zIndex, ...node }));
  const layouts = { lyrics: { mainNodes }, 'lyrics-livestream': { mainNodes: [] } };
  const library = await stubPresetLibrary(presetOf(mainNodes, { category: 'song', layouts }));

  await openPreset('preset');
  return library;
}
