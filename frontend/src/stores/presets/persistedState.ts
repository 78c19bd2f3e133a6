/*
 * Decides which part of the preset state is stored and turns whatever was stored back into a valid
 * state. On the way out, persistedPartOf picks the fields to keep; on the way in,
 * migratePersistedPresetState parses the record with storedSchema and then upgrades older
 * versions. A damaged field falls back by itself, so one bad value does not cost the rest of the
 * record.
 */
import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import { canBeDefaultFor, mapDefaultSlots, readDefaultSlot } from '@shared/presets/library/effectivePreset';
import { PRESET_TYPES } from '@shared/presets/library/presetMetadata';
import { isRecord } from '@shared/utils/isRecord';
import { z } from 'zod';
import type { PersistedPresetState } from './presetState';

export const PERSISTED_VERSION = 3;

const NONE_SEEDED = { song: false, slide: false, scripture: false };

const presetId = z.string().nullable().catch(null);
const flag = z.boolean().catch(false);
const entrySchema = z.looseObject({
  id: z.string(),
  name: z.string().catch('Untitled'),
  type: z.enum(PRESET_TYPES).catch('unknown'),
});

/**
 * An entry that fails the schema yields no data and is dropped, as 'junk' or one without a string
 * id is. The two last fields are read only to upgrade older records.
 */
const storedSchema = z.object({
  catalog: z
    .array(z.unknown())
    .catch([])
    .transform((entries) => entries.flatMap((entry) => entrySchema.safeParse(entry).data ?? [])),
  scripturePresetId: presetId,
  songDefaultPresetId: presetId,
  slideDefaultPresetId: presetId,
  defaultsSeeded: z.object({ song: flag, slide: flag, scripture: flag }).catch(NONE_SEEDED),
  deletedStoreIds: z.array(z.string()).catch([]),
  selectedPresetId: presetId,
  defaultPresetId: presetId,
});

/** The picture and the times change too often to be worth keeping, and the first refresh brings them. */
export function persistedPartOf(state: PersistedPresetState): PersistedPresetState {
  return {
    catalog: state.catalog.map(({ thumbnailPath, thumbnailUpdatedAt, modifiedAt, ...entry }) => entry),
    defaultsSeeded: state.defaultsSeeded,
    deletedStoreIds: state.deletedStoreIds,
    ...mapDefaultSlots((kind) => readDefaultSlot(state, kind)),
  };
}

/** Reads a stored record of any version, or anything else as the empty state. */
export function migratePersistedPresetState(persisted: unknown, version: number): PersistedPresetState {
  const record = isRecord(persisted) ? persisted : {};
  const { selectedPresetId, defaultPresetId, ...stored } = storedSchema.parse(record);
  if (version >= PERSISTED_VERSION) return stored;

  // An old default survives only for a kind that its catalogue entry can serve.
  const keepFor = (kind: SlotKind, id: string | null) =>
    canBeDefaultFor(stored.catalog, id, kind) ? id : null;
  const unseeded = {
    ...stored,
    songDefaultPresetId: null,
    slideDefaultPresetId: null,
    defaultsSeeded: NONE_SEEDED,
  };
  if (version < 1) return { ...unseeded, scripturePresetId: keepFor('scripture', selectedPresetId) };
  if (version < 2) return unseeded;

  // Version 2 had one default for both songs and slides, and one flag.
  const wasSeeded = record.defaultsSeeded === true;
  // With an old shared default, a kind counts as seeded only if that preset suits it: a song
  // preset gives song true and slide false. Without one, both take the old flag.
  const isSeeded = (kind: SlotKind) =>
    defaultPresetId ? keepFor(kind, defaultPresetId) !== null : wasSeeded;
  return {
    ...stored,
    songDefaultPresetId: keepFor('song', defaultPresetId),
    slideDefaultPresetId: keepFor('slide', defaultPresetId),
    defaultsSeeded: { song: isSeeded('song'), slide: isSeeded('slide'), scripture: wasSeeded },
  };
}
