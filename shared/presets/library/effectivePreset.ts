import { nameForAll } from '../../sync/sharedId';
import { MEDIA_PASSTHROUGH_PRESET_ID, type SlideV3 } from '../../timeline/slide';
import {
  BUILT_IN_PRESET_IDS,
  DEFAULT_SLOT_KINDS,
  isBuiltInPresetId,
  type SlotKind,
} from '../builtIn/builtInIds';
import { BUILT_IN_PRESETS } from '../builtIn/builtInPresets';
import { type CatalogEntry, presetTypeForKind } from './presetMetadata';

export const DEFAULT_SLOT_FIELD = {
  song: 'songDefaultPresetId',
  slide: 'slideDefaultPresetId',
  scripture: 'scripturePresetId',
} as const satisfies Record<SlotKind, string>;

export type DefaultSlots = Record<(typeof DEFAULT_SLOT_FIELD)[SlotKind], string | null>;
export type DefaultsSeeded = Record<SlotKind, boolean>;
type Catalog = readonly CatalogEntry[];
type MaybeId = string | null | undefined;

/** All that decides which preset a slide is drawn through. */
export interface EffectivePresetState extends DefaultSlots {
  catalog: Catalog;
}

/** The entry of a built-in preset or of one of the library, which another computer may know by another id. */
export function findPresetById(catalog: Catalog, id: MaybeId): CatalogEntry | undefined {
  if (!id) return undefined;
  const listed: Catalog = isBuiltInPresetId(id) ? BUILT_IN_PRESETS : catalog;
  return listed.find((entry) => entry.id === id) ?? listed.find((entry) => entry.sharedId === id);
}

export function sharedPresetId<Id extends MaybeId>(catalog: Catalog, id: Id): Id | string {
  const entry = findPresetById(catalog, id);
  return entry ? nameForAll(entry, (otherId) => findPresetById(catalog, otherId)) : id;
}

export function isUsablePreset(catalog: Catalog, id: MaybeId): boolean {
  return findPresetById(catalog, id) !== undefined;
}

export function canBeDefaultFor(catalog: Catalog, id: MaybeId, kind: SlotKind): boolean {
  return findPresetById(catalog, id)?.type === presetTypeForKind(kind);
}

/** Wider than `canBeDefaultFor`: a slide design shows scripture through its passage layout. */
export function presetFitsKind(catalog: Catalog, id: MaybeId, kind: SlotKind): boolean {
  const type = findPresetById(catalog, id)?.type;
  if (type === 'slide' || type === 'unknown') return kind !== 'song';
  return type === presetTypeForKind(kind);
}

export function readDefaultSlot(slots: DefaultSlots, kind: SlotKind): string | null {
  return slots[DEFAULT_SLOT_FIELD[kind]];
}

export function mapDefaultSlots(presetFor: (kind: SlotKind) => string | null): DefaultSlots {
  return {
    songDefaultPresetId: presetFor('song'),
    slideDefaultPresetId: presetFor('slide'),
    scripturePresetId: presetFor('scripture'),
  };
}

/** Empties each slot whose preset the catalogue no longer offers for its kind. */
export function reconcileDefaultSlots(catalog: Catalog, slots: DefaultSlots): DefaultSlots {
  return mapDefaultSlots((kind) => {
    const id = readDefaultSlot(slots, kind);
    return canBeDefaultFor(catalog, id, kind) ? id : null;
  });
}

/** Gives each kind a default from the library, once. After that the operator's choice stands. */
export function seedDefaultSlots(
  catalog: Catalog,
  state: DefaultSlots & { defaultsSeeded: DefaultsSeeded },
): Partial<DefaultSlots & { defaultsSeeded: DefaultsSeeded }> {
  const firstOf = (kind: SlotKind) => catalog.find((entry) => entry.type === presetTypeForKind(kind))?.id;
  if (!DEFAULT_SLOT_KINDS.some(firstOf)) return {};

  const reconciled = reconcileDefaultSlots(catalog, state);
  const slots = mapDefaultSlots((kind) => {
    const current = readDefaultSlot(reconciled, kind);
    if (current || state.defaultsSeeded[kind]) return current;
    return firstOf(kind) ?? null;
  });
  return { ...slots, defaultsSeeded: { song: true, slide: true, scripture: true } };
}

/** The content's own preset while it exists, else the default of its kind, else the built-in one. */
export function resolveEffectivePresetId(
  state: EffectivePresetState,
  kind: SlotKind,
  ownPresetId?: MaybeId,
): string {
  const { catalog } = state;
  const usable =
    findPresetById(catalog, ownPresetId) ?? findPresetById(catalog, readDefaultSlot(state, kind));
  return usable?.id ?? BUILT_IN_PRESET_IDS[kind];
}

export type PresetSlide = Pick<SlideV3, 'kind'> & { presetId?: string };

export function slotKindOfSlide({ kind }: Pick<SlideV3, 'kind'>): SlotKind {
  if (kind === 'songTitle' || kind === 'songLyrics') return 'song';
  return kind === 'verse' ? 'scripture' : 'slide';
}

export function slideUsesPreset({ kind, presetId }: PresetSlide): boolean {
  return (
    kind !== 'media' && kind !== 'BLACKOUT' && kind !== 'CLEAR' && presetId !== MEDIA_PASSTHROUGH_PRESET_ID
  );
}

export function slideEffectivePresetId(slide: PresetSlide, state: EffectivePresetState): string {
  return resolveEffectivePresetId(state, slotKindOfSlide(slide), slide.presetId);
}
