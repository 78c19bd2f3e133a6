/*
 * Offers a virtual MIDI input and output under one name and moves short messages between them and
 * the program. The pair lives in the closure of `createOwnPort`, where a defined `output` means
 * open. The native module is loaded only by `open`, and its failures in `open`, `send` and `close`
 * are logged instead of thrown to the caller.
 */
import { createRequire } from 'node:module';
import { MIDI_OWN_PORT_NAME, type MidiPlatformInfo, type OwnPortOpening } from '@shared/midi/ownPort';
import { errorFields } from '@shared/utils/errorName';
import { createLogger } from '../../utils/logger';

const log = createLogger('MidiOwnPort');

interface NativePort {
  openVirtualPort(name: string): void;
  destroy(): void;
}

interface NativeInput extends NativePort {
  ignoreTypes(systemExclusive: boolean, timing: boolean, activeSensing: boolean): void;
  on(event: 'message', listener: (deltaTime: number, bytes: number[]) => void): unknown;
}

interface NativeOutput extends NativePort {
  send(bytes: number[]): void;
}

interface NativeMidi {
  Input: new () => NativeInput;
  Output: new () => NativeOutput;
}

interface OwnPortDependencies {
  supported: boolean;
  loadNative(): NativeMidi;
  onMessage(bytes: number[]): void;
}

/** Windows cannot make a virtual port without somebody else's driver. */
export function getMidiPlatformInfo(platform: string = process.platform): MidiPlatformInfo {
  if (platform === 'darwin') return { os: 'mac', ownPortSupported: true };
  return { os: platform === 'win32' ? 'windows' : 'linux', ownPortSupported: false };
}

/** Called when the port is first opened, so that a missing or broken module cannot affect the start. */
export function loadNativeMidi(): NativeMidi {
  // `createRequire` loads the module synchronously at this call; the `typeof import` is only a
  // type and loads nothing.
  const native: typeof import('@julusian/midi') = createRequire(import.meta.url)('@julusian/midi');
  return native;
}

/**
 * Checks length and byte range, not MIDI meaning: [1, 2, 3] passes, while a system exclusive
 * message of four or more bytes does not.
 */
function isValidMidiBytes(bytes: number[]): boolean {
  const isByte = (value: number) => Number.isInteger(value) && value >= 0 && value <= 255;
  return bytes.length >= 1 && bytes.length <= 3 && bytes.every(isByte);
}

/** A virtual input and output that other programs on this computer can pick by name. */
export function createOwnPort({ supported, loadNative, onMessage }: OwnPortDependencies) {
  let input: NativeInput | undefined;
  let output: NativeOutput | undefined;

  function openPorts({ Input, Output }: NativeMidi): void {
    const opened = new Input();
    // Stored before the port opens, so that `release` can find and destroy it if opening throws.
    input = opened;
    opened.ignoreTypes(true, true, true);
    // A message can still be on its way when the port closes.
    opened.on('message', (_deltaTime, bytes) => input === opened && onMessage(bytes));
    opened.openVirtualPort(MIDI_OWN_PORT_NAME);

    // Also stored before it opens. If opening throws, `output` is already set, and without the
    // `release` in `open` the next call would wrongly answer that the port is open.
    output = new Output();
    output.openVirtualPort(MIDI_OWN_PORT_NAME);
  }

  function release(): void {
    // The fields are cleared before anything is destroyed, so a late message fails the `input ===
    // opened` test and an error here cannot leave the port looking open.
    const ports = [input, output];
    input = undefined;
    output = undefined;

    for (const port of ports) {
      // Each port has its own try, so a failure on the input still lets the output be destroyed.
      try {
        port?.destroy();
      } catch (error) {
        log.throttle('release', 60_000, 'warn', 'MIDI port release failed', errorFields(error));
      }
    }
  }

  return {
    open(): OwnPortOpening {
      if (!supported) return { ok: false, reason: 'unsupported' };
      // A repeated call keeps the existing pair and loads nothing.
      if (output) return { ok: true };

      let native: NativeMidi;
      try {
        native = loadNative();
      } catch (error) {
        log.once('load', 'error', 'MIDI native module failed to load', errorFields(error));
        return { ok: false, reason: 'loadFailed' };
      }

      try {
        openPorts(native);
      } catch (error) {
        release();
        log.error('MIDI own port could not open', errorFields(error));
        return { ok: false, reason: 'openFailed' };
      }

      log.info('MIDI own port open');
      return { ok: true };
    },

    close(): void {
      if (!output) return;

      release();
      log.info('MIDI own port closed');
    },

    send(bytes: number[]): void {
      try {
        // Invalid bytes, and messages sent while the port is closed, are dropped without a log
        // entry.
        if (isValidMidiBytes(bytes)) output?.send(bytes);
      } catch (error) {
        log.once('send', 'warn', 'MIDI own port send failed', errorFields(error));
      }
    },
  };
}
