import type { Page } from '@playwright/test';
import { whenServiceLoaded } from '../support/live';

declare global {
  var midiDevice: { play(bytes: number[], timeStamp?: number): void; notesSent: number[] };
}

export const DEVICE_NAME = 'Loop 1';

/** Supplies MIDI access with one loopback port: whatever is sent to it comes straight back. Reloads the page. */
export async function plugInMidiDevice(page: Page): Promise<void> {
  await page.addInitScript((name) => {
    const port = { id: name, name, state: 'connected' };
    const input: typeof port & { onmidimessage?(event: object): void } = { ...port };
    const output = {
      ...port,
      send(bytes: number[]) {
        midiDevice.notesSent.push(bytes[1] ?? -1);

        // A real port stamps a message as it arrives, however long the page then takes to hear of it.
        const arrivedAt = performance.now();
        queueMicrotask(() => midiDevice.play(bytes, arrivedAt));
      },
    };

    globalThis.midiDevice = {
      notesSent: [],
      play: (bytes, timeStamp = performance.now()) =>
        input.onmidimessage?.({ data: Uint8Array.from(bytes), timeStamp }),
    };
    Object.assign(navigator, {
      requestMIDIAccess: async () => ({
        inputs: new Map([[name, input]]),
        outputs: new Map([[name, output]]),
      }),
    });
  }, DEVICE_NAME);

  await page.reload();
  await whenServiceLoaded(page);
}

export function play(page: Page, ...messages: number[][]): Promise<void> {
  return page.evaluate((all) => {
    for (const bytes of all) midiDevice.play(bytes);
  }, messages);
}

/** The numbers of the notes sent since the last call. */
export function takeNotesSent(page: Page): Promise<number[]> {
  return page.evaluate(() => midiDevice.notesSent.splice(0));
}
