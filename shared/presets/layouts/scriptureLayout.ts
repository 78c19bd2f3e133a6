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
