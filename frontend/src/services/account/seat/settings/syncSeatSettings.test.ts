/*
 * Runs the sync of one seat's settings against the real stores, with only the two calls that save
 * to the cloud replaced by spies. In these tests `receive` plays the cloud's news, the store
 * setters play the operator, and fake time lets delayed saves go out. Edits pass from the stores
 * through `noteSeatSettingEdits` into the dirty note, from which the sync picks what to send and
 * what the cloud may not overwrite. The stores outlive a test, so their starting values are set
 * anew before each one.
 */
import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { DEFAULT_TRANSITIONS, useTransitionsStore } from '@/stores/live/transitionsStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { DEFAULT_SETTINGS, type ScreenLabelPosition } from '@/stores/settings/settings';
import { useUnifiedStore } from '@/stores/unifiedStore';
import * as seatApi from '../seatApi';
import { noteSeatSettingEdits } from './seatSettingEdits';
import { syncSeatSettings } from './syncSeatSettings';

/**
 * As long as the sync's own save delay: an edit's save fires just at the end of this step.
 */
const SAVE_MS = 500;

const state = useUnifiedStore.getState;
const dirty = () => state().settings.seatSettingsDirty;

const translation = (code: string) =>
  ({ code, name: code }) as ReturnType<typeof useBibleStore.getState>['translations'][0];

/** A seat's document with these settings. */
const seatWith = (values: object, transitions?: object) => ({ seatSettings: { values }, transitions });

const chooseLabels = (position: ScreenLabelPosition) => state().settings.setScreenLabels({ position });
const labels = () => state().settings.screenLabels.position;

let save: MockInstance<typeof seatApi.setSeatSettings>;
let saveTransitions: MockInstance<typeof seatApi.setSeatTransitions>;
let stopNoting: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  save = vi.spyOn(seatApi, 'setSeatSettings').mockResolvedValue();
  useBibleStore.setState({ translations: [translation('KJV')] });
  saveTransitions = vi.spyOn(seatApi, 'setSeatTransitions').mockResolvedValue();
  useTransitionsStore.setState(DEFAULT_TRANSITIONS);
  usePresetStore.setState({
    catalog: [{ id: 'dawn', name: 'Dawn', type: 'song' }],
    songDefaultPresetId: 'dawn',
  });
  // The setters live in the same objects as the values, so the old objects are spread in first;
  // without that, calls such as `setScreenLabels` would be gone.
  useUnifiedStore.setState(({ settings, bible }) => ({
    settings: { ...settings, ...DEFAULT_SETTINGS },
    bible: { ...bible, selectedVersion: 'KJV' },
  }));
  // Edits are noted for the last seat when none is selected; with neither, `note` would drop them.
  useAccountStore.setState({ lastSeatId: 'hall' });
  // Comes after the stores are filled, because its first snapshot is what later changes are
  // compared with. Started earlier, it could note the set-up itself as edits.
  stopNoting = noteSeatSettingEdits();
});
afterEach(() => {
  // The stores are shared, so a listener left behind would go on noting edits in the next test.
  stopNoting();
  vi.useRealTimers();
});

it("gives a seat without settings this computer's, but nothing that is missing here or belongs to the computer", async () => {
  // KJV stays selected but is no longer in the list, so it isn't usable here and must be absent
  // from what is saved.
  useBibleStore.setState({ translations: [translation('NIV')] });
  state().theme.setTheme('dark');
  const sync = syncSeatSettings('hall');
  // An empty document still counts as the cloud having spoken: every setting is then missing
  // there, and the save starts at once, without the delay.
  sync.receive({});
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  sync.stop();

  expect(save.mock.calls).toEqual([
    [
      'hall',
      {
        songDesign: 'dawn',
        showScreenLabels: true,
        screenLabelPosition: 'top-left',
        fpsChoice: null,
        streamBackground: 'luma-key',
        stageTextScale: 1,
      },
    ],
  ]);
  expect(saveTransitions.mock.calls).toEqual([['hall', DEFAULT_TRANSITIONS]]);
});

it('keeps an edit that was made without a network until the seat has it, transitions too', async () => {
  const cut = { durationMs: 0, backgroundCrossfadeMs: 1000, linked: true };
  chooseLabels('bottom-left');
  useTransitionsStore.getState().setDurationMs(0);
  const sync = syncSeatSettings('hall');
  sync.receive(seatWith({ screenLabelPosition: 'top-right' }, { ...cut, durationMs: 600 }));
  expect(useTransitionsStore.getState().durationMs).toBe(0);

  // `receive` has already made its first settings call, so this refusal meets the next one, with
  // `to30`. The transitions of that first save go out only after its settings are awaited, so they
  // meet the refusal below and succeed on the second try.
  save.mockRejectedValueOnce(new Error('offline'));
  saveTransitions.mockRejectedValueOnce(new Error('offline'));
  state().settings.setMediaFpsChoice('to30');
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  expect(dirty()).toEqual({ seatId: 'hall', keys: ['fpsChoice'] });

  state().settings.setMediaFpsChoice('keep60');
  useTransitionsStore.getState().setDurationMs(2000);
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  sync.stop();
  expect(dirty()).toBeNull();
  expect(save.mock.lastCall?.[1]).toMatchObject({ fpsChoice: 'keep60' });
  expect(saveTransitions.mock.lastCall).toEqual(['hall', { ...DEFAULT_TRANSITIONS, durationMs: 2000 }]);
  expect(labels()).toBe('bottom-left');
});

it('waits for a translation and a design to arrive, and with everything until the show is over', () => {
  const sync = syncSeatSettings('hall');
  letShowRun(true);

  // The frame rate choice 7 fits no allowed value, so it is read as unset and the rest of the
  // document still counts.
  sync.receive(
    seatWith({ bibleTranslation: 'NIV', songDesign: 'dusk', streamBackground: 'chroma-key', fpsChoice: 7 }),
  );
  useBibleStore.setState({ translations: [translation('KJV'), translation('NIV')] });
  expect(state().bible.selectedVersion).toBe('KJV');
  expect(state().settings.stream.backgroundMode).toBe('luma-key');

  letShowRun(false);
  expect(state().bible.selectedVersion).toBe('NIV');
  expect(state().settings.stream.backgroundMode).toBe('chroma-key');
  expect(usePresetStore.getState().songDefaultPresetId).toBe('dawn');

  const { catalog } = usePresetStore.getState();
  usePresetStore.setState({ catalog: [...catalog, { id: 'dusk', name: 'Dusk', type: 'song' }] });
  // Stopping first shows that the design was taken at once, by the catalog listener, and not by
  // anything later.
  sync.stop();
  expect(usePresetStore.getState().songDefaultPresetId).toBe('dusk');
  expect(dirty()).toBeNull();
});

it('gives the seat the design that is chosen after its default one was deleted', async () => {
  const sync = syncSeatSettings('hall');
  sync.receive(seatWith({ songDesign: 'dawn' }));
  await vi.advanceTimersByTimeAsync(SAVE_MS);

  usePresetStore.setState({
    catalog: [{ id: 'dusk', name: 'Dusk', type: 'song' }],
    songDefaultPresetId: null,
  });
  // The default went in the same update as the catalog, so only the snapshot is renewed and no
  // edit is noted.
  expect(dirty()).toBeNull();
  usePresetStore.getState().setSongDefaultPresetId('dusk');
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  sync.stop();
  expect(save.mock.lastCall?.[1]).toEqual({ songDesign: 'dusk' });
});

it('takes no choice back when a new seat tells late of how it was filled', async () => {
  useBibleStore.setState({ translations: [translation('KJV'), translation('NIV')] });
  const sync = syncSeatSettings('hall');
  sync.receive({});
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  state().bible.setSelectedVersion('NIV');
  await vi.advanceTimersByTimeAsync(SAVE_MS);

  // The two saves replaced first nothing, then KJV, so both count as old news and NIV stays. The
  // news of NIV ends that memory, and the second KJV is taken as a real change.
  const versions = [undefined, 'KJV', 'NIV', 'KJV'].map((bibleTranslation) => {
    sync.receive(seatWith({ bibleTranslation }));
    return state().bible.selectedVersion;
  });
  sync.stop();
  expect(versions).toEqual(['NIV', 'NIV', 'NIV', 'KJV']);
});

it('lets a choice wait until the seat has told what it had', async () => {
  const sync = syncSeatSettings('hall');
  chooseLabels('bottom-left');
  // The timer fires, but nothing is sent while the seat's stored values are unknown; the edit
  // stays noted until `receive` starts a save.
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  sync.receive(seatWith({ screenLabelPosition: 'top-right' }));
  await vi.advanceTimersByTimeAsync(SAVE_MS);
  sync.receive(seatWith({ screenLabelPosition: 'top-right' }));
  sync.stop();
  expect(labels()).toBe('bottom-left');
  expect(save.mock.lastCall?.[1]).toMatchObject({ screenLabelPosition: 'bottom-left' });
});

it('takes no choice back when the cloud tells late of what was there before', async () => {
  const sync = syncSeatSettings('hall');
  sync.receive(seatWith({ screenLabelPosition: 'top-right' }));
  for (const position of ['top-left', 'bottom-left'] as const) {
    chooseLabels(position);
    // Each choice needs a save of its own. Without this wait the second would restart the timer,
    // top-left would never be stored, and late news of it would look new.
    await vi.advanceTimersByTimeAsync(SAVE_MS);
  }
  expect(dirty()).toBeNull();

  const positions = ['top-right', 'top-left', 'bottom-left', 'top-right'].map((screenLabelPosition) => {
    sync.receive(seatWith({ screenLabelPosition }));
    return labels();
  });
  sync.stop();
  expect(positions).toEqual(['bottom-left', 'bottom-left', 'bottom-left', 'top-right']);
});

it("leaves one seat's edits out of another seat", () => {
  chooseLabels('bottom-left');
  // Creating the sync is what drops the other seat's note; it needs no news and no timer.
  syncSeatSettings('youth').stop();
  expect(dirty()).toBeNull();
});

it.each([
  { onlineStatus: 'error', chosenBy: 'the operator', keys: ['bibleTranslation'] },
  { onlineStatus: 'ready', chosenBy: 'the program', keys: undefined },
] as const)(
  'takes another translation for the choice of $chosenBy while the list of online ones is "$onlineStatus"',
  ({ onlineStatus, keys }) => {
    useBibleStore.setState({ translations: [translation('KJV'), translation('NIV')] });
    state().bible.setSelectedVersion('NIV');
    // Choosing NIV was itself noted as an edit, so it is cleared to leave only the effect of the
    // next choice.
    state().settings.clearSeatSettingsDirty('hall', ['bibleTranslation']);

    // Taking NIV off the list notes nothing yet. The switch to KJV then finds the earlier value
    // missing: with "ready" it has really gone, with "error" it may only be out of reach, so the
    // switch counts as an edit.
    useBibleStore.setState({ translations: [translation('KJV')], onlineStatus });
    state().bible.setSelectedVersion('KJV');
    expect(dirty()?.keys).toEqual(keys);
  },
);
