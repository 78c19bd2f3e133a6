import { expect, it, vi } from 'vitest';
import type { CloudFields } from '@/services/cloud/CloudDb';
import { SeatDocument } from './SeatDocument';

const setDocument = vi.hoisted(() => vi.fn<(path: string, data: CloudFields) => Promise<void>>());
vi.mock('@/services/cloud/cloudClient', () => ({ getCloudDb: async () => ({ setDocument }) }));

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
    await vi.waitFor(() => expect(preparing.has(text)).toBe(true));
  };

  await change('first');
  await change('second');
  for (const text of ['second', 'first']) preparing.get(text)?.resolve({ text });
  await change('third');
  preparing.get('third')?.resolve({ text: 'third' });

  await vi.waitFor(() => expect(setDocument).toHaveBeenCalledTimes(2));
  expect(setDocument.mock.calls.map(([, { text }]) => text)).toEqual(['second', 'third']);
});
