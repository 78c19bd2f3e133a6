/**
 * Ties each slot kind to the fixed id of its built-in preset and finds the kind again from an id.
 * Null, undefined or an id outside the table belongs to no kind.
 */
export const DEFAULT_SLOT_KINDS = ['song', 'slide', 'scripture'] as const;

/** The kinds of content that each have a default preset. */
export type SlotKind = (typeof DEFAULT_SLOT_KINDS)[number];

export const BUILT_IN_PRESET_IDS: Readonly<Record<SlotKind, string>> = {
  song: 'builtin-song',
  slide: 'builtin-slide',
  scripture: 'builtin-scripture',
};

export function builtInKindOf(presetId: string | null | undefined): SlotKind | undefined {
  return DEFAULT_SLOT_KINDS.find((kind) => BUILT_IN_PRESET_IDS[kind] === presetId);
}

export function isBuiltInPresetId(presetId: string | null | undefined): boolean {
  return builtInKindOf(presetId) !== undefined;
}
