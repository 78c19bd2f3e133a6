import type { PresetDocument } from '@shared/presets/document';
import type { DefaultSlots, DefaultsSeeded } from '@shared/presets/library/effectivePreset';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import type { StoreApi } from 'zustand';

export const READ_ONLY_PRESET_MESSAGE = "Built-in preset. It can't be changed or deleted.";

export type Outcome<Data = unknown> = ({ success: true } & Data) | { success: false; error: string };

export interface DeletionOutcome {
  successCount: number;
  /** How many different presets were asked for. */
  total: number;
  error?: string;
}

export interface PersistedPresetState extends DefaultSlots {
  /** The presets of the library. The built-in ones are not listed. */
  catalog: CatalogEntry[];
  defaultsSeeded: DefaultsSeeded;
  /** Designs of the store that were deleted here. A service that still names one does not bring it back. */
  deletedStoreIds: string[];
}

export interface LoadingActions {
  /** Lists the library again. Never rejects. */
  refresh(options?: { preloadCount?: number }): Promise<void>;
  /** Null for a preset that cannot be loaded. Never rejects. */
  getPreset(id: string): Promise<PresetDocument | null>;
  /** Reads the loaded presets again, after the library changed behind the page's back. */
  reloadCachedPresets(): Promise<void>;
}

export interface EditingActions {
  /** Shows the change at once; takes it back and rejects when it cannot be saved. */
  updatePreset(id: string, changes: Partial<PresetDocument>): Promise<void>;
  /** `data` is the id of the new preset. */
  createPreset(preset: Omit<PresetDocument, 'id'> & { id?: string }): Promise<Outcome<{ data: string }>>;
  duplicatePreset(id: string): Promise<Outcome<{ data: string }>>;
}

export interface DeletingActions {
  deletePresets(ids: readonly string[]): Promise<DeletionOutcome>;
  deletePreset(id: string): Promise<Outcome>;
  purgeAllPresets(): Promise<Outcome>;
}

export interface PresetState extends PersistedPresetState, LoadingActions, EditingActions, DeletingActions {
  presetCache: ReadonlyMap<string, PresetDocument>;
  isLoading: boolean;
  /** A refresh has ended, whatever its outcome. */
  isInitialized: boolean;
  error: string | null;
  setSongDefaultPresetId(id: string): void;
  setSlideDefaultPresetId(id: string): void;
  setScripturePresetId(id: string): void;
  updateCatalogEntry(id: string, changes: Partial<CatalogEntry>): void;
}

export interface PresetStoreContext {
  set: StoreApi<PresetState>['setState'];
  get: () => PresetState;
  /** Each preset as it was last loaded or saved, to return to when a save fails. */
  lastGoodCopies: Map<string, PresetDocument>;
}

export function cachePreset({ set }: PresetStoreContext, id: string, preset: PresetDocument): void {
  set(({ presetCache }) => ({ presetCache: new Map(presetCache).set(id, preset) }));
}
