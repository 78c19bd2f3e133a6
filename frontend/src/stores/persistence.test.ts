/*
 * Checks what the store saves in localStorage and brings back at the next load. The tests drive
 * the real store: they change it through its own actions or plant a record first, load the modules
 * again, and compare the state with the defaults. Storage and the location hash are shared by all
 * tests, so both are cleared after each one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { DEFAULT_SETTINGS } from './settings/settings';
// Every test loads the page anew. The first load is the slow one, and here it takes none of a test's time.
import './unifiedStore';

const KEY = 'orvane-unified-store';

afterEach(() => {
  localStorage.clear();
  location.hash = '';
});

async function loadPage(stored?: unknown) {
  // A string is stored as it stands, so that a test can plant text that is not valid JSON. Without
  // an argument, storage keeps what an earlier load wrote, which is how one test spans two loads.
  if (stored) localStorage.setItem(KEY, typeof stored === 'string' ? stored : JSON.stringify(stored));
  // Without this the import would return the store already in memory, and nothing would be read
  // from storage.
  vi.resetModules();
  return (await import('./unifiedStore')).useUnifiedStore.getState;
}

test('settings and the theme outlive the page; open dialogs do not', async () => {
  const before = await loadPage();
  before().theme.setTheme('light');
  before().settings.setTimelineSettings({ layout: 'grid' });
  before().modals.openSettings();

  const after = await loadPage();
  expect(after().theme.mode).toBe('light');
  expect(after().settings.timeline).toEqual({ ...DEFAULT_SETTINGS.timeline, layout: 'grid' });
  expect(after().modals.settingsOpen).toBe(false);
});

test('an older record keeps newer defaults, loses stale audio fields, and cannot replace an operation', async () => {
  const settings = { timeline: { layout: 'grid' }, audio: { gain: 3 }, dismissHint: 'no', stream: null };
  const state = await loadPage({ version: 0, state: { settings } });

  expect(state().settings.timeline.showNavColors).toBe(true);
  expect(state().settings.audio).toEqual({ selectedMicId: null });
  expect(state().settings.dismissHint).toBeTypeOf('function');
  expect(state().settings.stream).toEqual(DEFAULT_SETTINGS.stream);
});

// The first has a version other than 0 and is ignored; the second makes JSON.parse throw, which is
// caught.
test.each([{ version: 1, state: { theme: { mode: 'light' } } }, '{"state":'])(
  'the unusable record %j gives the defaults',
  async (record) => {
    expect((await loadPage(record))().theme.mode).toBe('system');
  },
);

test('the thumbnail page never writes the record that it shares with the workspace', async () => {
  location.hash = '#/preset-oven';
  (await loadPage())().theme.setTheme('light');
  expect(localStorage.getItem(KEY)).toBeNull();
});

test('restoring the defaults leaves consents, the microphone and the stage presets alone', async () => {
  const state = await loadPage();
  const { settings } = state();
  settings.setTelemetryConsent('opted-out');
  settings.setSelectedMicId('usb');
  settings.setStreamBackgroundMode('chroma-key');
  settings.updateConfidenceSettings({ textScale: 2, defaultPresetId: 'mine' });

  settings.resetSettingsToDefaults();
  expect(state().settings).toMatchObject({
    telemetryConsent: { state: 'opted-out' },
    audio: { selectedMicId: 'usb' },
    stream: DEFAULT_SETTINGS.stream,
    confidenceMonitor: { textScale: 1, defaultPresetId: 'mine' },
  });
});
