/*
 * Words the warning shown before presets are deleted, counting the slides that name any of them.
 */
import { sharedPresetId } from '@shared/presets/library/effectivePreset';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import type { SlideV3 } from '@shared/timeline/slide';
import { countOf } from '@shared/utils/countOf';

/** What the operator should know before these presets are deleted. */
export function deletionMessage(
  presetIds: readonly string[],
  slides: Iterable<SlideV3>,
  catalog: readonly CatalogEntry[],
): string {
  // A slide may hold either the local id or the shared one, so both are looked for. Each slide is
  // tested once, so it counts once even if both ids are the same.
  const names = presetIds.flatMap((id) => [id, sharedPresetId(catalog, id)]);
  const count = [...slides].filter(({ presetId }) => names.includes(presetId)).length;
  const warning = 'This action cannot be undone.';
  if (count === 0) return warning;

  const use = `${count === 1 ? 'uses' : 'use'} ${presetIds.length === 1 ? 'it' : 'them'}`;
  return `${countOf(count, 'slide')} in this service ${use} and will change to the default design. ${warning}`;
}
