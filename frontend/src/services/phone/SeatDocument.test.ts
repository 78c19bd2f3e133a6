/*
 * Checks in what order, and how often, a SeatDocument writes, against a cloud client whose
 * `setDocument` only records its calls. Promises resolved by hand hold back a preparation or an
 * answer, so that writes overlap in a known way.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { CloudFields } from '@/services/cloud/CloudDb';
import { SeatDocument } from './SeatDocument';

/**
 * `vi.mock` is moved above the imports, so the mock that its factory uses is hoisted too.
 */
const setDocument = vi.hoisted(() => vi.fn<(path: string, data: CloudFields) => Promise<void>>());
vi.mock('@/services/cloud/cloudClient', () => ({ getCloudDb: async () => ({ setDocument }) }));

// `void` matters: Vitest would run a returned function as cleanup, and `mockReset` returns the
// mock itself.
beforeEach(() => void setDocument.mockReset());

it('leaves the phone with the latest, also when an earlier state took longer to prepare', async () => {
  const preparing = new Map<string, PromiseWithResolvers<CloudFields>>();
  let content = '';
  const document = new SeatDocument({
    path: 'seat',
    userId: 'sam',
    delayMs: 0,
    errorLabel: 'test',
    read: () => content,
    toFields(text) {
      const prepared = Promise.withResolvers<CloudFields>();
      preparing.set(text, prepared);
      return prepared.promise;
    },
  });
  const change = async (text: string) => {
    content = text;
    document.schedule();
    // Waits until this state is being prepared. Otherwise the next change would replace the timer
    // and the two would become one write.
    await vi.waitFor(() => expect(preparing.has(text)).toBe(true));
  };

  await change('first');
  await change('second');
  // 'first' is ready last, when 'second' is already the latest state, so it is dropped instead of
  // overwriting it.
  for (const text of ['second', 'first']) preparing.get(text)?.resolve({ text });
  await change('third');
  preparing.get('third')?.resolve({ text: 'third' });

  await vi.waitFor(() => expect(setDocument).toHaveBeenCalledTimes(2));
  expect(setDocument.mock.calls.map(([, { text }]) => text)).toEqual(['second', 'third']);
});

it('tells later what failed, but only when it is asked to, and one state after the other', async () => {
  let text = 'first';
  const options = { path: 'seat', userId: 'sam', delayMs: 0, errorLabel: 'test' };
  const document = new SeatDocument({ ...options, read: () => text, toFields: () => ({ text }) });
  const sent = () => setDocument.mock.calls.map(([, fields]) => fields.text);

  const answer = Promise.withResolvers<void>();
  setDocument.mockReturnValueOnce(answer.promise);
  document.schedule();
  await vi.waitFor(() => expect(sent()).toEqual(['first']));
  text = 'second';
  setDocument.mockRejectedValueOnce(new Error('unavailable'));
  document.schedule();
  // Time enough for the second write to go out if it did not wait for the first one's answer.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(sent()).toEqual(['first']);

  answer.resolve();
  await vi.waitFor(() => expect(sent()).toEqual(['first', 'second']));
  // The failure has to be noted first, since `retry` does nothing while the state counts as
  // written.
  await new Promise((resolve) => setTimeout(resolve, 20));
  document.retry();
  await vi.waitFor(() => expect(sent()).toEqual(['first', 'second', 'second']));
  document.retry();
  await document.stop();
  expect(sent()).toHaveLength(3);
});
