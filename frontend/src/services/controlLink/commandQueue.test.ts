/*
 * Tests the command queue with a mocked live command, so the test decides when and how each
 * command ends. One command is held open while others pile up behind it, and the collected answers
 * show what became of each.
 */
import { sleep } from '@shared/utils/sleep';
import { expect, test, vi } from 'vitest';
import { runLiveCommand } from '@/services/commands/runLiveCommand';
import { createControlLinkCommandQueue } from './commandQueue';

vi.mock('@/services/commands/runLiveCommand', () => ({
  runLiveCommand: vi.fn(async () => ({ kind: 'done' })),
}));

test('behind a slow command the others wait, a late one is skipped and one too many is refused', async () => {
  const slow = Promise.withResolvers<never>();
  const answers: string[] = [];
  const queue = createControlLinkCommandQueue(
    ({ requestId, result }) => answers.push(`${requestId} ${result.kind}`),
    vi.fn(),
  );
  const ask = (requestId: string, deadline = Infinity) =>
    queue.handle({ requestId, deadline, action: { kind: 'clearAll' } });

  vi.mocked(runLiveCommand).mockReturnValueOnce(slow.promise);
  ask('slow');
  // Lets the slow command start, so it no longer takes one of the 16 waiting places.
  await sleep(0);

  // The late request and the 15 after it fill all 16 places, so the extra one is answered at once,
  // ahead of the slow one.
  ask('late', 0);
  for (let count = 0; count < 15; count++) ask('waiting');
  ask('extra');
  await sleep(0);
  expect(answers).toEqual(['extra busy']);

  slow.reject(new Error('Broken'));
  await sleep(0);
  expect(answers).toEqual(['extra busy', 'slow failed', ...Array(15).fill('waiting done')]);
  // The slow command and the 15 waiting ones make 16 calls. The late one is dropped before it
  // reaches the live command.
  expect(runLiveCommand).toHaveBeenCalledTimes(16);
});
