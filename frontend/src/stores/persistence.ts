import { parseMidiSetup } from '@shared/midi/parseSetup';
import { midiSetupStoredForm } from '@shared/midi/storedForm';
import { isRecord } from '@shared/utils/isRecord';
import type { StoreApi } from 'zustand';
import { createRendererLogger } from '@/utils/logger';
import { parseServiceTimes } from '@/utils/sundayPosts/times/serviceTimes';
import type { UnifiedState } from './unifiedState';

const STORAGE_KEY = 'orvane-unified-store';
const VERSION = 0;
const PERSISTED_SLICES = ['bible', 'renderQuality', 'settings', 'theme'] as const;

const logger = createRendererLogger('UnifiedStore');

/** What outlives the page. The timeline is saved by the main process instead. */
function persistedPart({
  bible,
  renderQuality,
  settings,
  theme,
}: Pick<UnifiedState, (typeof PERSISTED_SLICES)[number]>) {
  const { autoAdjustEnabled, outputQualityLocks, performanceMode } = renderQuality;

  return {
    bible: { selectedVersion: bible.selectedVersion, pinnedVersions: bible.pinnedVersions },
    renderQuality: { autoAdjustEnabled, outputQualityLocks, performanceMode },
    settings: { ...settings, midi: midiSetupStoredForm(settings.midi) },
    theme: { mode: theme.mode },
  };
}

function mergeMember(current: unknown, stored: unknown): unknown {
  if (stored === undefined || typeof current === 'function') return current;
  if (current instanceof Set) return new Set(Array.isArray(stored) ? stored : []);
  if (current instanceof Map) return new Map(Object.entries(stored ?? {}));
  // Readers rely on a group of settings being there, whatever a damaged record holds in its place.
  return isRecord(current) ? deepMergeState(current, stored) : stored;
}

/** Lays stored values over the defaults, so that a setting added since keeps its default. */
function deepMergeState<State extends object>(current: State, stored: unknown): State {
  if (!isRecord(stored)) return current;

  const members = Object.entries(stored).map(([key, value]) => [
    key,
    mergeMember(Reflect.get(current, key), value),
  ]);
  return { ...current, ...Object.fromEntries(members) };
}

function readStoredState(): Record<string, unknown> | undefined {
  const record: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? 'null');
  if (!isRecord(record) || !isRecord(record.state)) return undefined;
  if (typeof record.version === 'number' && record.version !== VERSION) return undefined;

  const { settings } = record.state;
  if (isRecord(settings) && isRecord(settings.audio)) {
    settings.audio = { selectedMicId: settings.audio.selectedMicId ?? null };
  }
  if (isRecord(settings)) {
    settings.midi = parseMidiSetup(settings.midi);
    settings.sundayPostsServiceTimes = parseServiceTimes(settings.sundayPostsServiceTimes);
  }
  return record.state;
}

export function restorePersistedState(defaults: UnifiedState): UnifiedState {
  try {
    return deepMergeState(defaults, readStoredState());
  } catch (error) {
    logger.error('Saved settings could not be read; using the defaults', error);
    return defaults;
  }
}

export function persistOnChange(store: Pick<StoreApi<UnifiedState>, 'subscribe'>): void {
  let written: string | undefined;

  store.subscribe((state, previous) => {
    // Most changes are steps of the live show, which must not pay for writing the settings out.
    if (written !== undefined && PERSISTED_SLICES.every((name) => state[name] === previous[name])) return;

    const text = JSON.stringify({ state: persistedPart(state), version: VERSION });
    if (text === written) return;

    try {
      localStorage.setItem(STORAGE_KEY, text);
      written = text;
    } catch (error) {
      written = undefined;
      // A full storage must not break the change that happened to trigger this write.
      logger.throttle('write', 60_000, 'error', 'Settings could not be saved', error);
    }
  });
}
