import { expect, it, vi } from 'vitest';
import { designDeck, saveDesignedDeck } from '@/services/slides/smartSlides/designDeck';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { readSermonCapture } from '@/utils/phone/phoneItems';
import { SermonCaptures } from './addSermonCaptures';

vi.mock('@/services/slides/smartSlides/designDeck', () => ({
  designDeck: vi.fn(),
  saveDesignedDeck: vi.fn().mockRejectedValue(new Error('No room')),
}));
vi.mock('./whenServiceSettles', () => ({ whenServiceSettles: async () => {} }));

it('makes slides of notes that arrive while others are in the making, even if those fail', async () => {
  const first = Promise.withResolvers<never>();
  vi.mocked(designDeck)
    .mockReturnValueOnce(first.promise)
    .mockResolvedValue({ title: 'Hope', slides: [{}] } as never);
  const capture = (id: string) => {
    const read = readSermonCapture(id, { sermonNotes: id });
    if (!read) throw new Error('Unreadable');
    return read;
  };

  const captures = new SermonCaptures({ teamId: 'grace', seatId: 'hall' });
  const working = captures.receive([capture('one')]);
  await captures.receive([capture('one'), capture('two')]);
  first.reject(new Error('Offline'));
  await working;

  expect(vi.mocked(designDeck).mock.calls).toEqual([['one'], ['two']]);
  expect(saveDesignedDeck).toHaveBeenCalledOnce();
  expect(useNotificationStore.getState().toasts).toHaveLength(1);
});
