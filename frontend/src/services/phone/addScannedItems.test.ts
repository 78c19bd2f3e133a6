/*
 * Sends scans through ScannedItems and checks what reaches the timeline, the notifications and the
 * acknowledgement to the phone. Saving and acknowledging are mocked throughout. The first tests
 * also use a stub import, which answers with the title as the new id; the later ones bring back
 * the real import and fake only the fetching of Bible passages. The stores are the real ones, so
 * what a test leaves in them can be seen by the next.
 */
import { formatReference } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';
import { beforeEach, expect, it, vi } from 'vitest';
import { ackPhoneItems } from '@/services/account/seat/seatApi';
import { bibleTextService } from '@/services/bible/bibleTextService';
import { timelinePersistence } from '@/services/saving/timelineSaving';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { readScannedItem } from '@/utils/phone/phoneItems';
import { ScannedItems } from './addScannedItems';
import { importScannedItem } from './importScannedItem';

// Has to return a promise, because ScannedItems chains a `catch` to the call.
vi.mock('@/services/account/seat/seatApi', () => ({ ackPhoneItems: vi.fn().mockResolvedValue(undefined) }));
vi.mock('@/services/saving/timelineSaving', () => ({ timelinePersistence: { flushNow: vi.fn() } }));
vi.mock('./importScannedItem', () => ({ importScannedItem: vi.fn() }));
vi.mock('./whenServiceSettles', () => ({ whenServiceSettles: async () => {} }));

const hold = { teamId: 'grace', seatId: 'hall' };
const flushNow = vi.mocked(timelinePersistence.flushNow);
/**
 * The title serves as the id too, so reading the same title twice gives the same scan.
 */
const read = (title: string) => readScannedItem(title, { type: 'other', title });

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
  vi.spyOn(SongLibraryClient, 'whenReady').mockResolvedValue(undefined);
  vi.spyOn(SongLibraryClient, 'getVisibleSongs').mockReturnValue([]);
  // Without an id, ScannedItems counts the item as failed. This is how 'Lost' becomes the one that
  // could not be added.
  vi.mocked(importScannedItem).mockImplementation(async (_match, title) =>
    title === 'Lost' ? undefined : title,
  );
});

it('takes a scan from the phone only once the service that holds it is saved', async () => {
  // Only the first save fails; the second attempt below gets the mock's plain answer.
  flushNow.mockRejectedValueOnce(new Error('The disk is full'));
  new ScannedItems(hold).receive([read('Welcome')]);
  await vi.waitFor(() => expect(useNotificationStore.getState().toasts).toHaveLength(1));
  expect(ackPhoneItems).not.toHaveBeenCalled();

  // As after a crash.
  new ScannedItems(hold).receive([read('Welcome')]);
  await vi.waitFor(() => expect(ackPhoneItems).toHaveBeenCalledOnce());
  // A new instance has seen nothing yet, and the failed save left the scan unhandled, so it is
  // imported a second time.
  expect(importScannedItem).toHaveBeenCalledTimes(2);
});

it('tells after a show what was added during it, and what could not be', async () => {
  const { setPresentationLive, clearAll } = useNotificationStore.getState();
  clearAll();
  setPresentationLive(true);
  const held = () => useNotificationStore.getState().suppressedQueue;
  const shown = () => useNotificationStore.getState().toasts;

  new ScannedItems(hold).receive([read('Prayer')]);
  // During a show the toast is held in the queue, and it moves to the visible ones when the show
  // ends.
  await vi.waitFor(() => expect(held()).toHaveLength(1));
  setPresentationLive(false);
  expect(shown()).toMatchObject([{ message: 'Added 1 item from mobile', description: 'Prayer' }]);

  clearAll();
  setPresentationLive(true);
  new ScannedItems(hold).receive([read('Blessing'), read('Lost')]);
  await vi.waitFor(() => expect(held()).toHaveLength(1));
  setPresentationLive(false);
  // One of the two items failed, so the toast is a warning. Warnings are sticky, which shows here
  // as a duration of 0.
  expect(shown()).toMatchObject([{ description: "Blessing. Couldn't add: Lost.", duration: 0 }]);
});

it("adds nothing to another seat's service when the words of a scan come late", async () => {
  // The mock replaces the module for every importer, so the real function has to be asked for by
  // name.
  const { importScannedItem: reallyImport } =
    await vi.importActual<typeof import('./importScannedItem')>('./importScannedItem');
  vi.mocked(importScannedItem).mockImplementation(reallyImport);
  const passage = Promise.withResolvers<Awaited<ReturnType<typeof bibleTextService.fetchPassageVerses>>>();
  const fetchPassage = vi.spyOn(bibleTextService, 'fetchPassageVerses').mockReturnValue(passage.promise);

  const scanned = new ScannedItems(hold);
  scanned.receive([readScannedItem('1', { type: 'verse', title: 'John 3:16' })]);
  await vi.waitFor(() => expect(fetchPassage).toHaveBeenCalledOnce());
  // The seat is left while the passage is still being fetched. The import has begun by then, so
  // only the callback it was given can tell it to stop.
  scanned.stop();
  const translation = { code: 'KJV', source: 'local' } as const;
  const place = { book: 'John', chapter: 3, verseStart: 16, reference: 'John 3:16' };
  passage.resolve({ ok: true, verse: [{ ...place, text: 'For God so loved', translation }] });
  // Gives the late verse time to reach the timeline if nothing held it back; without the wait, the
  // checks below would pass too early.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(useUnifiedStore.getState().timeline.timelineOrder).toEqual([]);
  expect(ackPhoneItems).not.toHaveBeenCalled();
});

it('adds a scanned verse without its words when the network fails, and does not drop it', async () => {
  const { importScannedItem: reallyImport } =
    await vi.importActual<typeof import('./importScannedItem')>('./importScannedItem');
  vi.mocked(importScannedItem).mockImplementation(reallyImport);
  // A failed fetch is a normal result with `ok: false`, not a rejection, so the import itself has
  // to deal with it.
  vi.spyOn(bibleTextService, 'fetchPassageVerses').mockResolvedValue({
    ok: false,
    error: { kind: 'network-error' },
  });

  new ScannedItems(hold).receive([
    readScannedItem('1', { type: 'verse', title: 'John 3:16-17' }),
    readScannedItem('2', { type: 'verse', title: 'Psalm 23', order: 1 }),
  ]);
  // The acknowledgement follows the loop over the whole list, so both items have been through the
  // import by now.
  await vi.waitFor(() => expect(ackPhoneItems).toHaveBeenCalledOnce());
  const { slides } = useUnifiedStore.getState().timeline;
  // A range becomes one slide for each verse, even without words, while a whole psalm stays a
  // single slide.
  expect([...slides.values()].map(({ ref, textOmitted }) => [ref, textOmitted])).toEqual([
    ['John 3:16', true],
    ['John 3:17', true],
    ['Psalm 23', true],
  ]);
});

it.each([
  ['1. Cor 13:4', ['1 Corinthians 13:4']],
  ['John 3:16f', ['John 3:16', 'John 3:17']],
  ['Ps 121:7ff', ['Psalm 121:7', 'Psalm 121:8']],
])('adds the verses of "%s"', async (title, references) => {
  const { importScannedItem: reallyImport } =
    await vi.importActual<typeof import('./importScannedItem')>('./importScannedItem');
  vi.spyOn(bibleTextService, 'fetchPassageVerses').mockImplementation(async (cited) => {
    const parsed = parseReference(typeof cited === 'string' ? cited : formatReference(cited));
    if (!parsed.success) throw new Error(parsed.error);
    // A single verse ends where it starts. A chapter cited without verses runs from 1 to 8, which
    // is the length of Psalm 121.
    const { book, chapter, verseStart = 1, verseEnd = parsed.reference.verseStart ?? 8 } = parsed.reference;
    // Both ends count: verses 16 to 17 give a length of 2, numbered 16 and 17.
    const verse = Array.from({ length: verseEnd - verseStart + 1 }, (_, index) => {
      const place = { book, chapter, verseStart: verseStart + index };
      const translation = { code: 'KJV', source: 'local' as const };
      return { ...place, reference: formatReference(place), text: 'Words', translation };
    });
    return { ok: true, verse };
  });

  // The last argument tells the import whether the seat was left, which never happens here.
  const id = await reallyImport({ kind: 'verse', reference: title }, title, () => false);
  const { slides, groups } = useUnifiedStore.getState().timeline;
  // Several verses come back as the id of a group, a single verse as the id of its own slide, so
  // an id that is no group is looked up as a slide.
  const ids = groups.get(id ?? '')?.childIds ?? [id ?? ''];
  expect(ids.map((slideId) => slides.get(slideId)?.ref)).toEqual(references);
});
