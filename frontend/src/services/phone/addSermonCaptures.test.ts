/*
 * Runs SermonCaptures with the designing and saving of decks mocked, to check that a failure does
 * not hold up later notes and that a stopped instance leaves the timeline alone.
 */
import { expect, it, vi } from 'vitest';
import { designDeck, saveDesignedDeck } from '@/services/slides/smartSlides/designDeck';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { readSermonCapture } from '@/utils/phone/phoneItems';
import { SermonCaptures } from './addSermonCaptures';

vi.mock('@/services/slides/smartSlides/designDeck', () => ({
  designDeck: vi.fn(),
  saveDesignedDeck: vi.fn().mockRejectedValue(new Error('No room')),
}));
vi.mock('./whenServiceSettles', () => ({ whenServiceSettles: async () => {} }));

/**
 * The id doubles as the notes, so the calls to `designDeck` show which capture was worked on.
 */
function capture(id: string) {
  const read = readSermonCapture(id, { sermonNotes: id });
  if (!read) throw new Error('Unreadable');
  return read;
}

it('makes slides of notes that arrive while others are in the making, even if those fail', async () => {
  const first = Promise.withResolvers<never>();
  vi.mocked(designDeck)
    .mockReturnValueOnce(first.promise)
    .mockResolvedValue({ title: 'Hope', slides: [{}] } as never);

  const captures = new SermonCaptures({ teamId: 'grace', seatId: 'hall' });
  const working = captures.receive([capture('one')]);
  // Returns without waiting for the first deck: 'one' is already seen, and 'two' is left for the
  // loop that is running.
  await captures.receive([capture('one'), capture('two')]);
  first.reject(new Error('Offline'));
  await working;

  expect(vi.mocked(designDeck).mock.calls).toEqual([['one'], ['two']]);
  expect(saveDesignedDeck).toHaveBeenCalledOnce();
  // 'one' fails in designing and 'two' in saving, but both messages share a toast id, so one toast
  // remains.
  expect(useNotificationStore.getState().toasts).toHaveLength(1);
});

it('leaves the service alone once the seat has changed', async () => {
  const captures = new SermonCaptures({ teamId: 'grace', seatId: 'hall' });
  vi.mocked(designDeck).mockResolvedValue({ title: 'Hope', slides: [{}] } as never);
  // The seat is left during the save itself, so the check right after it has to catch this.
  vi.mocked(saveDesignedDeck).mockImplementationOnce(async () => {
    captures.stop();
    return { id: 'hope', title: 'Hope', slides: [{ id: 'one', text: 'Hope' }] };
  });

  await captures.receive([capture('one')]);
  expect(useUnifiedStore.getState().timeline.groups.size).toBe(0);
});
