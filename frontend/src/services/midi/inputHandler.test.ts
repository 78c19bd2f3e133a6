import { sleep } from '@shared/utils/sleep';
import { expect, onTestFinished, test } from 'vitest';
import { useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';
import { EchoFilter } from './EchoFilter';
import { createMidiInputHandler } from './inputHandler';

test.each([
  { sent: 'a sweep', values: [0, 127, 100, 127, 10, 70], everyMs: 400, heard: [127, 70] },
  { sent: 'presses without a release', values: [127, 127, 127], everyMs: 400, heard: [127, 127, 127] },
  { sent: 'one press by two ports', values: [127, 127], everyMs: 2, heard: [127] },
])('of $sent, a controller counts $heard', async ({ values, everyMs, heard }) => {
  const counted: number[] = [];
  const stop = useMidiRuntimeStore.subscribe(({ lastHeard }) => {
    if (lastHeard) counted.push(lastHeard.message.value);
  });
  onTestFinished(stop);

  const input = createMidiInputHandler(new EchoFilter(), () => false);
  for (const [index, value] of values.entries()) input.handle('Pedal', [0xb0, 20, value], index * everyMs);
  await sleep(0);
  expect(counted).toEqual(heard);
});
