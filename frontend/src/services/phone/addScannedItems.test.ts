import { beforeEach, expect, it, vi } from 'vitest';
import { ackPhoneItems } from '@/services/account/seat/seatApi';
import { timelinePersistence } from '@/services/saving/timelineSaving';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { readScannedItem } from '@/utils/phone/phoneItems';
import { ScannedItems } from './addScannedItems';
import { importScannedItem } from './importScannedItem';

vi.mock('@/services/account/seat/seatApi', () => ({ ackPhoneItems: vi.fn().mockResolvedValue(undefined) }));
vi.mock('@/services/saving/timelineSaving', () => ({ timelinePersistence: { flushNow: vi.fn() } }));
vi.mock('./importScannedItem', () => ({ importScannedItem: vi.fn() }));
vi.mock('./whenServiceSettles', () => ({ whenServiceSettles: async () => {} }));

const hold = { teamId: 'grace', seatId: 'hall' };
const flushNow = vi.mocked(timelinePersistence.flushNow);
const read = (title: string) => readScannedItem(title, { type: 'other', title });

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
  vi.spyOn(SongLibraryClient, 'whenReady').mockResolvedValue(undefined);
  vi.spyOn(SongLibraryClient, 'getVisibleSongs').mockReturnValue([]);
  vi.mocked(importScannedItem).mockImplementation(async (_match, title) =>
    title === 'Lost' ? undefined : title,
  );
});

it('takes a scan from the phone only once the service that holds it is saved', async () => {
  flushNow.mockRejectedValueOnce(new Error('The disk is full'));
  new ScannedItems(hold).receive([read('Welcome')]);
  await vi.waitFor(() => expect(useNotificationStore.getState().toasts).toHaveLength(1));
  expect(ackPhoneItems).not.toHaveBeenCalled();

  // As after a crash.
  new ScannedItems(hold).receive([read('Welcome')]);
  await vi.waitFor(() => expect(ackPhoneItems).toHaveBeenCalledOnce());
  expect(importScannedItem).toHaveBeenCalledTimes(2);
});

it('tells after a show what was added during it, and what could not be', async () => {
  const { setPresentationLive, clearAll } = useNotificationStore.getState();
  clearAll();
  setPresentationLive(true);
  const held = () => useNotificationStore.getState().suppressedQueue;
  const shown = () => useNotificationStore.getState().toasts;

  new ScannedItems(hold).receive([read('Prayer')]);
  await vi.waitFor(() => expect(held()).toHaveLength(1));
  setPresentationLive(false);
  expect(shown()).toMatchObject([{ message: 'Added 1 item from mobile', description: 'Prayer' }]);

  clearAll();
  setPresentationLive(true);
  new ScannedItems(hold).receive([read('Blessing'), read('Lost')]);
  await vi.waitFor(() => expect(held()).toHaveLength(1));
  setPresentationLive(false);
  expect(shown()).toMatchObject([{ description: "Blessing. Couldn't add: Lost.", duration: 0 }]);
});
