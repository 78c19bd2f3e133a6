/*
 * Runs MidiConnection against a fake bridge and a stubbed navigator.requestMIDIAccess. Promises
 * that the tests resolve by hand let a stop or a second wake fall in the middle of a wait. The
 * last test follows the whole path, from bytes on the own port to the live slide and back out as
 * lighting notes. Results are read from the shared runtime store, so each connection is stopped
 * when its test finishes.
 */
import { starterRules } from '@shared/midi/lighting';
import type { MidiPlatformInfo } from '@shared/midi/ownPort';
import { DEFAULT_MIDI_SETUP } from '@shared/midi/setup';
import { sleep } from '@shared/utils/sleep';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { runLiveCommand } from '@/services/commands/runLiveCommand';
import { liveSlideId, openService } from '@/services/live/testing/service';
import { startWithOutputs } from '@/stores/live/testing/frames';
import { useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { type MidiBridge, MidiConnection } from './MidiConnection';

const runtime = useMidiRuntimeStore.getState;

/**
 * The handler starts as null, so a test can tell whether the connection ever attached to this
 * input.
 */
function accessWith(name: string) {
  const input = { name, state: 'connected', onmidimessage: null };
  return { input, inputs: new Map([[name, input]]), outputs: new Map() };
}

/**
 * Only 'mac' gets an own port. The bridge is returned as well, because its mocks hold the callback
 * that plays incoming bytes and the list of sent ones.
 */
function connectionOn(os: MidiPlatformInfo['os'], requestMIDIAccess: () => Promise<unknown>) {
  const bridge = {
    getPlatformInfo: async () => ({ os, ownPortSupported: os === 'mac' }),
    openOwnPort: async () => ({ ok: true }),
    closeOwnPort: async () => {},
    sendOwnPort: vi.fn<MidiBridge['sendOwnPort']>(),
    onOwnPortMessage: vi.fn<MidiBridge['onOwnPortMessage']>(() => () => {}),
    onSystemWake: vi.fn(),
  } satisfies MidiBridge;
  const connection = new MidiConnection(bridge);

  vi.stubGlobal('navigator', { requestMIDIAccess });
  onTestFinished(() => connection.stop());
  return { bridge, connection };
}

afterEach(() => vi.unstubAllGlobals());

test('access that is granted after the stop attaches nothing', async () => {
  const [access, grant] = [accessWith('Pedal'), Promise.withResolvers()];
  const { connection } = connectionOn('windows', () => grant.promise);

  const starting = connection.start();
  // Lets start() get past the platform info, so the stop falls in the wait for access. A stop
  // before that would end start() without any request for access.
  await sleep(0);
  connection.stop();
  grant.resolve(access);
  await starting;

  expect(access.input.onmidimessage).toBeNull();
  // The stop itself had no ports to release. The restart flag comes from connect(), when the late
  // grant reaches a stopped connection on Windows.
  expect(runtime()).toMatchObject({ access: 'off', releaseNeedsRestart: true });
});

test('after two wakes only the later answer is listened to', async () => {
  const [first, late] = [accessWith('Before'), Promise.withResolvers()];
  // Handed out in order of asking: start() takes the first, the overtaken wake waits on the
  // second, and the later wake gets the third.
  const answers = [first, late.promise, accessWith('After')];
  const { connection } = connectionOn('linux', async () => answers.shift());
  await connection.start();

  const overtaken = connection.refreshAfterWake();
  await connection.refreshAfterWake();
  late.resolve(accessWith('Stale'));
  await overtaken;

  expect(first.input.onmidimessage).toBeNull();
  expect(runtime().inputs).toEqual([{ name: 'After', connected: true }]);
});

test('on a Mac the own port takes cues and sends lighting, also around a clear', async () => {
  startWithOutputs();
  openService('Song[title,verse]', {
    groups: { Song: { kind: 'SONG' } },
    slides: { title: { kind: 'songTitle' }, verse: { metadata: { sectionLabel: 'v2' } } },
  });
  useUnifiedStore.getState().settings.setMidiSetup({
    ...DEFAULT_MIDI_SETUP,
    enabled: true,
    inputPreset: 'propresenter',
    outputs: starterRules(DEFAULT_MIDI_SETUP),
    songOverrides: { 'title:song': { title: 'Song', cuesCountTitleSlide: false } },
    devices: { outputPortName: 'Orvane' },
  });

  // Stands for the system's own listing of the program's port. It must stay without a handler, and
  // the single input in the store is the own port.
  const systemCopy = accessWith('Orvane');
  const { bridge, connection } = connectionOn('mac', async () => systemCopy);
  await connection.start();
  expect([systemCopy.input.onmidimessage, runtime().inputs.length]).toEqual([null, 1]);

  for (const note of [18, 19]) bridge.onOwnPortMessage.mock.lastCall?.[0]([0x90, note, 1]);
  await vi.waitFor(() => expect(liveSlideId()).toBe('verse'));
  await runLiveCommand({ kind: 'clearAll' });
  await runLiveCommand({ kind: 'showAll' });

  // Each call has one argument, so flat() leaves a list of byte arrays. The two notes 60 both go
  // out because 65 lies between them; the watcher drops only direct repeats.
  expect(bridge.sendOwnPort.mock.calls.flat()).toEqual([63, 60, 65, 60].map((note) => [0x9e, note, 127]));
});
