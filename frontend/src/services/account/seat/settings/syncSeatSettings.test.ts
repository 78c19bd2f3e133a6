import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { DEFAULT_SETTINGS } from '@/stores/settings/settings';
import { useUnifiedStore } from '@/stores/unifiedStore';
import * as seatApi from '../seatApi';
import { noteSeatSettingEdits } from './seatSettingEdits';
import { syncSeatSettings } from './syncSeatSettings';

const SAVE_MS = 500;

const state = useUnifiedStore.getState;
const dirty = () => state().settings.seatSettingsDirty;

const translation = (code: string) =>
  ({ code, name: code }) as ReturnType<typeof useBibleStore.getState>['translations'][0];

let save: MockInstance<typeof seatApi.setSeatSettings>;
let stopNoting: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  save = vi.spyOn(seatApi, 'setSeatSettings').mockResolvedValue();
  useBibleStore.setState({ translations: [translation('KJV')] });
  useUnifiedStore.setState(({ settings, bible, theme }) => ({
    settings: { ...settings, ...DEFAULT_SETTINGS },
    bible: { ...bible, selectedVersion: 'KJV' },
    theme: { ...theme, mode: 'system' },
  }));
  useAccountStore.setState({ lastSeatId: 'hall' });
  stopNoting = noteSeatSettingEdits();
});
afterEach(() => {
  stopNoting();
  vi.useRealTimers();
});

it("gives a seat without settings this computer's, but no translation that is missing here", async () => {
  useBibleStore.setState({ translations: [translation('NIV')] });
  const sync = syncSeatSettings('hall');
  sync.receive(undefined);
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  sync.stop();

  expect(save).toHaveBeenCalledOnce();
  const [seatId, values] = save.mock.calls[0] ?? [];
  expect(seatId).toBe('hall');
  expect(values).toMatchObject({ theme: 'system', streamBackground: 'luma-key', fpsChoice: null });
  expect(values).not.toHaveProperty('bibleTranslation');
});

it('keeps an edit that was made without a network until the seat has it', async () => {
  state().theme.setTheme('light');
  const sync = syncSeatSettings('hall');
  save.mockRejectedValueOnce(new Error('offline'));
  state().settings.setTimelineSettings({ layout: 'grid' });
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  expect(dirty()).toEqual({ seatId: 'hall', keys: ['theme', 'timelineLayout'] });

  sync.receive({ theme: 'dark', timelineLayout: 'grid', showNavColors: false });
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  sync.stop();
  expect(state().theme.mode).toBe('light');
  expect(state().settings.timeline.showNavColors).toBe(false);
  expect(save.mock.lastCall?.[1]).toMatchObject({ theme: 'light' });
  expect(save.mock.lastCall?.[1]).not.toHaveProperty('showNavColors');
  expect(dirty()).toBeNull();
});

it('waits for a translation to arrive, and with what an audience would see until the show is over', async () => {
  const sync = syncSeatSettings('hall');
  letShowRun(true);

  sync.receive({ bibleTranslation: 'NIV', streamBackground: 'chroma-key', theme: 7 });
  expect(state().bible.selectedVersion).toBe('KJV');
  expect(state().settings.stream.backgroundMode).toBe('luma-key');

  useBibleStore.setState({ translations: [translation('KJV'), translation('NIV')] });
  letShowRun(false);
  sync.stop();
  expect(state().bible.selectedVersion).toBe('NIV');
  expect(state().settings.stream.backgroundMode).toBe('chroma-key');
  expect(dirty()).toBeNull();
});

it('takes no choice back when a new seat tells late of how it was filled', async () => {
  useBibleStore.setState({ translations: [translation('KJV'), translation('NIV')] });
  const sync = syncSeatSettings('hall');
  sync.receive(undefined);
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  state().bible.setSelectedVersion('NIV');
  await vi.advanceTimersByTimeAsync(SAVE_MS);

  const versions = [undefined, 'KJV', 'NIV', 'KJV'].map((bibleTranslation) => {
    sync.receive({ bibleTranslation });
    return state().bible.selectedVersion;
  });
  sync.stop();
  expect(versions).toEqual(['NIV', 'NIV', 'NIV', 'KJV']);
});

it('lets a choice wait until the seat has told what it had', async () => {
  const sync = syncSeatSettings('hall');
  state().theme.setTheme('light');
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  sync.receive({ theme: 'dark' });
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  sync.receive({ theme: 'dark' });
  sync.stop();
  expect(state().theme.mode).toBe('light');
  expect(save.mock.lastCall?.[1]).toMatchObject({ theme: 'light' });
});

it('takes no choice back when the cloud tells late of what was there before', async () => {
  const sync = syncSeatSettings('hall');
  sync.receive({ theme: 'dark' });
  for (const theme of ['system', 'light'] as const) {
    state().theme.setTheme(theme);
    await vi.advanceTimersByTimeAsync(SAVE_MS);
  }
  expect(dirty()).toBeNull();

  const themes = ['dark', 'system', 'light', 'dark'].map((theme) => {
    sync.receive({ theme });
    return state().theme.mode;
  });
  sync.stop();
  expect(themes).toEqual(['light', 'light', 'light', 'dark']);
});

it("leaves one seat's edits out of another seat", () => {
  state().theme.setTheme('light');
  syncSeatSettings('youth').stop();
  expect(dirty()).toBeNull();
});
