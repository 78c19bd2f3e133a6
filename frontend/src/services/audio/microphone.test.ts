/*
 * Checks the device list, the choice of microphone and the level measurement without any hardware.
 * Stubs replace `navigator`, `AudioContext` and `AnalyserNode`, and a refusal is a `DOMException`
 * told apart by its name, as in a browser. Where a stream is only passed on, a plain string is
 * enough.
 */
import { expect, test, vi } from 'vitest';
import { listMicrophones, resolveSavedInput } from './audioDevices';
import { measurePeakLevel, microphoneErrorText, openMicrophoneStream } from './microphone';

const refusal = (name: string) => new DOMException('', name);

function stubDevices(getUserMedia: () => Promise<unknown>, ids: string[] = []) {
  // The labels are empty, as before access is given, which makes `listMicrophones` ask for it.
  const enumerateDevices = async () => ids.map((deviceId) => ({ deviceId, kind: 'audioinput', label: '' }));
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia, enumerateDevices } });
}

test('without access the microphones are numbered, and a saved one is missed only when ids are known', async () => {
  stubDevices(() => Promise.reject(refusal('NotAllowedError')), ['default', 'a', 'b']);
  const devices = await listMicrophones();

  expect(devices.map(({ label }) => label)).toEqual(['', 'Microphone 1', 'Microphone 2']);
  expect(resolveSavedInput('gone', devices)?.kind).toBe('saved-missing');
  expect(resolveSavedInput('gone', [{ deviceId: '', label: '' }])).toBeNull();
});

test('an unplugged microphone gives way to the default one, but a busy one is reported', async () => {
  stubDevices(vi.fn().mockRejectedValueOnce(refusal('OverconstrainedError')).mockResolvedValue('stream'));
  expect(await openMicrophoneStream('usb')).toEqual({ stream: 'stream', usedDefaultInstead: true });

  // A second opening would succeed here as well, so the error text proves that a busy microphone
  // is not exchanged for the default one.
  stubDevices(vi.fn().mockRejectedValueOnce(refusal('NotReadableError')).mockResolvedValue('stream'));
  expect(await openMicrophoneStream('usb').catch(microphoneErrorText)).toMatch(/Another app may be using it/);
});

test('a measurement answers the loudest moment, and lets the microphone go when it is called off', async () => {
  const track = { stop: vi.fn() };
  const listening = new AbortController();
  // Bytes that are all 64 have a root mean square of 64, and 64 / 128 is 50 percent. The
  // neighbours 16 and 32 give 13 and 25, so neither the first nor the last sample passes for the
  // peak.
  const loudness = [16, 64, 32];

  stubDevices(async () => ({ getTracks: () => [track] }));
  vi.stubGlobal(
    'AudioContext',
    class {
      createMediaStreamSource = () => ({ connect() {} });
      close() {}
    },
  );
  vi.stubGlobal(
    'AnalyserNode',
    class {
      frequencyBinCount = 128;
      getByteFrequencyData(bytes: Uint8Array) {
        bytes.fill(loudness.shift() ?? 255);
        // Calls the measurement off at the third sample, long before its 600 seconds. One more
        // sample would be filled with 255 and lift the peak to 100.
        if (loudness.length === 0) listening.abort();
      }
    },
  );

  expect(await measurePeakLevel(null, { seconds: 600, signal: listening.signal })).toMatchObject({
    peakLevel: 50,
  });
  expect(track.stop).toHaveBeenCalledOnce();
});
