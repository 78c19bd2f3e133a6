import { errorName } from '@shared/utils/errorName';
import type { CloudFields } from '@/services/cloud/CloudDb';
import { onShowChange } from '@/services/live/show';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { WebApiError } from '../../webApi';
import { setSeatSettings, setSeatTransitions } from '../seatApi';
import { takeSeatSettings } from './seatSettingEdits';
import {
  canTakeNow,
  isSameSetting,
  isUsableHere,
  localSeatSettings,
  parseSeatSettings,
  SEAT_SETTING_KEYS,
  type SeatSettingKey,
  type SeatSettings,
} from './seatSettings';

const SAVE_DELAY_MS = 500;
const WARNING_WINDOW_MS = 60_000;

const logger = createRendererLogger('SeatSettingsSync');

const settings = () => useUnifiedStore.getState().settings;

function pick(values: SeatSettings, keys: readonly SeatSettingKey[]): SeatSettings {
  return Object.fromEntries(keys.map((key) => [key, values[key]]));
}

/** Keeps a seat's settings equal in the cloud and on this computer, which has the seat. */
export function syncSeatSettings(seatId: string) {
  /** As the cloud is known to have them, and nothing until it has spoken. */
  let stored: SeatSettings | null = null;
  /** What the seat had before our own saves, of which the cloud's listener may still be telling. */
  const replaced = new Map<SeatSettingKey, SeatSettings[]>();
  let isSaving = false;
  let isStopped = false;
  let saveTimer: ReturnType<typeof setTimeout> | undefined;

  // What was changed for another seat has been overwritten by now, or is about to be.
  const { seatSettingsDirty } = settings();
  if (seatSettingsDirty && seatSettingsDirty.seatId !== seatId)
    settings().clearSeatSettingsDirty(seatSettingsDirty.seatId, seatSettingsDirty.keys);

  function editedKeys(): SeatSettingKey[] {
    const edits = settings().seatSettingsDirty;
    return SEAT_SETTING_KEYS.filter((key) => edits?.seatId === seatId && edits.keys.includes(key));
  }

  function noteReplaced(values: SeatSettings): void {
    const before = stored ?? {};
    for (const key of SEAT_SETTING_KEYS) {
      if (key in values && !isSameSetting(key, values, before))
        replaced.set(key, [...(replaced.get(key) ?? []), before]);
    }
  }

  /** The news without what is older than our last save, so that no choice of the operator is taken back for a moment. */
  function withoutOldNews(news: SeatSettings): SeatSettings {
    const old = SEAT_SETTING_KEYS.filter((key) =>
      replaced.get(key)?.some((values) => isSameSetting(key, values, news)),
    );
    for (const key of replaced.keys()) if (!old.includes(key)) replaced.delete(key);
    return { ...news, ...pick(stored ?? {}, old) };
  }

  /** The cloud has these values. An edit that was made since then stays one. */
  function confirm(values: SeatSettings): void {
    const local = localSeatSettings();
    const equal = editedKeys().filter((key) => key in values && isSameSetting(key, values, local));
    settings().clearSeatSettingsDirty(seatId, equal);
  }

  /** Takes what differs in the cloud, as far as it can be had now. The operator's own edits win. */
  function takeStored(): void {
    const values = stored ?? {};
    const local = localSeatSettings();
    const edited = editedKeys();
    const taken = SEAT_SETTING_KEYS.filter(
      (key) =>
        key in values &&
        !edited.includes(key) &&
        !isSameSetting(key, values, local) &&
        canTakeNow(key, values),
    );
    if (taken.length > 0) takeSeatSettings(pick(values, taken));
  }

  /** The edits, and what the seat has no value for yet. */
  function unsavedValues(): SeatSettings {
    const local = localSeatSettings();
    const edited = editedKeys();
    const isMissing = (key: SeatSettingKey) => stored?.[key] === undefined && isUsableHere(key, local);
    return pick(
      local,
      SEAT_SETTING_KEYS.filter((key) => edited.includes(key) || isMissing(key)),
    );
  }

  async function send(values: SeatSettings, request: () => Promise<void>): Promise<boolean> {
    const keyCount = Object.keys(values).length;
    if (keyCount === 0) return true;

    try {
      await request();
      noteReplaced(values);
      stored = { ...stored, ...values };
      confirm(values);
      return true;
    } catch (error) {
      const status = error instanceof WebApiError ? error.status : errorName(error);
      const message = 'Seat settings save failed; will retry on next connect';
      logger.throttle('save-failed', WARNING_WINDOW_MS, 'warn', message, { seatId, status, keyCount });
      return false;
    }
  }

  async function save(): Promise<void> {
    // What the seat had before could not be told from later news.
    if (isSaving || isStopped || stored === null) return;

    const { transitions, ...values } = unsavedValues();
    isSaving = true;
    const haveArrived = [
      await send(values, () => setSeatSettings(seatId, values)),
      !transitions || (await send({ transitions }, () => setSeatTransitions(seatId, transitions))),
    ];
    isSaving = false;

    // The operator may have gone on choosing meanwhile.
    if (!haveArrived.includes(false) && editedKeys().length > 0) saveSoon();
  }

  function saveSoon(): void {
    clearTimeout(saveTimer);
    if (!isStopped) saveTimer = setTimeout(save, SAVE_DELAY_MS);
  }

  const stopWatching = [
    useUnifiedStore.subscribe((state) => state.settings.seatSettingsDirty, saveSoon),
    onShowChange(takeStored),
    useBibleStore.subscribe(({ translations }, before) => {
      if (translations !== before.translations) takeStored();
    }),
    usePresetStore.subscribe(({ catalog }, before) => {
      if (catalog !== before.catalog) takeStored();
    }),
  ];

  return {
    /** The seat's document, as the cloud confirms it. */
    receive(seat: CloudFields): void {
      stored = withoutOldNews(parseSeatSettings(seat));
      confirm(stored);
      takeStored();
      void save();
    },

    /** Saves what could not be saved before. */
    retry: () => void save(),

    stop(): void {
      isStopped = true;
      clearTimeout(saveTimer);
      for (const stop of stopWatching) stop();
    },
  };
}
