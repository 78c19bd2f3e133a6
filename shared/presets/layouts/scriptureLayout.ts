import type { PresetDocument } from '../document';
import { isLivestreamLayout, livestreamLayoutOf, mainLayoutOf } from './layoutIds';
import { PresetLayouts } from './presetLayouts';

const SUBSTITUTES: Record<string, string[]> = {
  scripture: ['verse', 'passage'],
  verse: ['passage'],
  passage: ['verse'],
};

/** Scripture takes whichever of the verse and passage layouts a preset has. */
export function resolveScriptureLayout(requested: string, preset: Pick<PresetDocument, 'layouts'>): string {
  const substitutes = SUBSTITUTES[mainLayoutOf(requested)] ?? [];
  const candidates = isLivestreamLayout(requested) ? substitutes.map(livestreamLayoutOf) : substitutes;

  return (
    [requested, ...candidates].find((layoutId) => PresetLayouts.hasLayout(preset, layoutId)) ?? requested
  );
}

/**
 * The preset with the nodes that a layout shows on an output as its `nodes`. An empty twin stays empty: the projector's
 * design would cover the camera.
 */
export function narrowToLayout(
  preset: PresetDocument,
  requested: string,
  output: 'MAIN' | 'STREAM',
): PresetDocument {
  const layout = resolveScriptureLayout(requested, preset);
  const shown = output === 'STREAM' ? livestreamLayoutOf(layout) : layout;
  return { ...preset, nodes: PresetLayouts.getMainNodes(preset, shown) };
}
