/*
 * Runs the media engine of one or two computers against a test cloud and checks in which order
 * files travel and what happens when a transfer is cut short. In the download tests an office
 * computer uploads and a hall computer receives; the upload tests need only the office. Faults
 * hold or break chosen requests, so that a test can change something while a transfer is under
 * way. The proof then lies in the order of arrival, the logged requests, the stored rows and the
 * files left on disk.
 */
import { hash } from 'node:crypto';
import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { hashFileSha256 } from '@backend/services/media/item/hashFileSha256';
import { moveIntoLibrary } from '@backend/services/media/item/moveIntoLibrary';
import { DAY_MS } from '@shared/utils/durations';
import { expect, it, onTestFinished, vi } from 'vitest';
import { readDiskRoom } from '../download/diskRoom';
import { startMediaChurch } from '../testing/mediaChurch';

// With spy the real functions go on working, so a test can count calls or replace a single result
// and leave the rest as it is.
vi.mock('@backend/services/media/item/hashFileSha256', { spy: true });
vi.mock('@backend/services/media/item/moveIntoLibrary', { spy: true });
vi.mock('../download/diskRoom', { spy: true });

const FETCH = /^\/storage\/[^u]/;
const INIT = /media\/init$/;

const namesOf = (items: readonly { name: string }[]) => items.map(({ name }) => name);

it('fetches what the service needs first, also while a long video is on its way, and then small files before big ones', async () => {
  const { addComputer, asked, cloud } = await startMediaChurch();
  const office = addComputer();
  await office.addVideo('Film.mp4', 3000);
  await office.addVideo('Clip.mp4', 2000);
  await office.sync();
  const hall = addComputer();
  await hall.sync();

  cloud.faults.add('GET /storage/{key+}', { instead: 'silence', times: 1 });
  hall.engine.setDownloadEverything(true);
  const sweep = hall.engine.syncNow();
  // The photo may be added only once a video is being fetched, or the test would not show that it
  // overtakes a running download.
  await vi.waitFor(() => expect(asked('GET', FETCH)).toBe(1));
  const photo = await office.addPhoto('Welcome.jpg', 400);
  await office.sync();
  hall.pinned = [photo.id];
  await Promise.all([hall.sync(), sweep]);

  // Clip.mp4 with its 2000 bytes comes before Film.mp4 with 3000, although the film was added
  // first.
  expect(namesOf(hall.arrived)).toEqual(['Welcome.jpg', 'Clip.mp4', 'Film.mp4']);
});

it('stops a download that nobody needs today when a show begins, and goes on with it afterwards', async () => {
  const { addComputer, asked, cloud } = await startMediaChurch();
  const office = addComputer();
  await office.addVideo('Film.mp4', 3000);
  await office.sync();
  const hall = addComputer();
  await hall.sync();

  // The answer promises 3000 bytes, sends four and then stays open, so the download can neither
  // finish nor fail by itself.
  cloud.faults.add('GET /storage/{key+}', {
    instead: { headers: { 'Content-Length': '3000' }, write: (response) => response.write('....') },
    times: 1,
  });
  hall.engine.setDownloadEverything(true);
  const sweep = hall.engine.syncNow();
  await vi.waitFor(() => expect(asked('GET', FETCH)).toBe(1));
  hall.isShowUnderWay = true;
  // The cloud never ends that answer, so this only resolves if the engine itself breaks off the
  // download when the show begins.
  await sweep;
  expect(hall.arrived).toEqual([]);

  hall.isShowUnderWay = false;
  hall.engine.notifyPresentationEnded();
  await hall.engine.syncNow();
  expect(namesOf(hall.arrived)).toEqual(['Film.mp4']);
  // Bytes 0 to 3 were kept from the first attempt, so the last request asks for the rest from byte
  // 4 on.
  expect(cloud.requests.filter(({ path }) => FETCH.test(path)).at(-1)?.headers.range).toBe('bytes=4-');
});

it('gives back the room of a file that is no longer wanted while it is on its way', async () => {
  const { addComputer, cloud } = await startMediaChurch();
  const office = addComputer();
  await office.addVideo('Film.mp4', 3000);
  await office.sync();
  const hall = addComputer();
  await hall.sync();

  // Without a limit on times, each fetch stalls like this, so the film can't arrive before it is
  // given up.
  cloud.faults.add('GET /storage/{key+}', {
    instead: { headers: { 'Content-Length': '3000' }, write: (response) => response.write('....') },
  });
  hall.engine.setDownloadEverything(true);
  const sweep = hall.engine.syncNow();
  const staged = () => readdirSync(join(hall.root, '.downloading'));
  // Something must be staged before the setting is turned off. Otherwise the empty folder at the
  // end would prove nothing.
  await vi.waitFor(() => expect(staged()).toHaveLength(1));
  hall.engine.setDownloadEverything(false);
  await sweep;
  expect(staged()).toEqual([]);
});

it('skips what does not fit, and fetches the rest', async () => {
  const { addComputer, asked } = await startMediaChurch();
  const office = addComputer();
  const film = await office.addVideo('Film.mp4', 10_000);
  const photo = await office.addPhoto('Lilies.jpg');
  await office.sync();

  const hall = addComputer();
  hall.pinned = [film.id, photo.id];
  // The film's 10,000 bytes are fewer than the 12,000 free, but taking it would leave only 2,000,
  // too little to keep free. With 16,000 free, as further down, 6,000 would remain, and it is
  // fetched.
  vi.mocked(readDiskRoom).mockReturnValue({ freeBytes: 12_000, totalBytes: 16_000 });
  await hall.sync();
  await hall.sync();
  expect(namesOf(hall.arrived)).toEqual(['Lilies.jpg']);
  expect(hall.told).toEqual([{ kinds: [], isDiskFull: true }]);
  expect(hall.state.getByLocalId('media', film.id)).toMatchObject({ state: 'error', lastError: 'DISK_FULL' });
  // Two passes made one request, the one for the photo: the film is turned down before anything of
  // it is fetched. The notice about the full disk came only once as well.
  expect(asked('GET', FETCH)).toBe(1);

  vi.mocked(readDiskRoom).mockReturnValue({ freeBytes: 16_000, totalBytes: 16_000 });
  await hall.sync();
  expect(namesOf(hall.arrived)).toEqual(['Lilies.jpg', 'Film.mp4']);
});

it('lets a file that cannot take its place hold up no other, and fetches it only once', async () => {
  const { addComputer, asked } = await startMediaChurch();
  const office = addComputer();
  const [held, other] = [await office.addPhoto('Held.jpg'), await office.addPhoto('Other.jpg', 400)];
  await office.sync();

  const hall = addComputer();
  hall.pinned = [held.id, other.id];
  // Only the first move fails, and that is the one for Held.jpg, because it is pinned first.
  vi.mocked(moveIntoLibrary).mockRejectedValueOnce(Object.assign(new Error('held'), { code: 'EPERM' }));
  await hall.sync();
  expect(namesOf(hall.arrived)).toEqual(['Other.jpg']);

  await hall.sync();
  expect(namesOf(hall.arrived)).toEqual(['Other.jpg', 'Held.jpg']);
  // Two requests for two files over both passes: the second pass puts the bytes already fetched in
  // place instead of asking for them again.
  expect(asked('GET', FETCH)).toBe(2);
});

it('sends what the service needs first, and an upload that the cloud has forgotten last', async () => {
  const { addComputer, media, rules, signInAs } = await startMediaChurch();
  // Parts of 1000 bytes split the film of 3000 into three, so its upload can be interrupted
  // halfway.
  rules.mediaPartBytes = 1000;
  const office = addComputer();
  office.engine.syncScope();
  const film = await office.addVideo('Film.mp4', 3000);
  office.pinned = [film.id];
  // The computer is switched off after the first part.
  const isOnline = vi
    .spyOn(office, 'isOnline', 'get')
    .mockImplementation(() => office.sessions.list().length === 0);
  await office.sync();
  expect(media.list()).toEqual([]);
  isOnline.mockRestore();

  // Only Date is faked. Real timers go on running, so waits inside the transfers still end.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 7 * DAY_MS });
  onTestFinished(() => void vi.useRealTimers());
  signInAs('owner');
  await office.addVideo('Old.mp4', 2000);
  await office.addPhoto('Old.jpg');
  office.pinned = [film.id, (await office.addPhoto('Welcome.jpg', 400)).id];
  await office.sync();
  // Film.mp4 is pinned first and yet goes last, because its upload has to begin anew. Before it
  // come the pinned photo and then the other two, the small photo ahead of the video although it
  // was added later.
  expect(media.list().map(({ title }) => title)).toEqual(['Welcome.jpg', 'Old.jpg', 'Old.mp4', 'Film.mp4']);
});

it('sends a file as it is, also when somebody has changed it while it went up', async () => {
  const { addComputer, media, rules } = await startMediaChurch();
  rules.mediaPartBytes = 1000;
  const office = addComputer();
  office.engine.syncScope();
  const { id } = await office.addVideo('Film.mp4', 3000);
  // The computer counts as online until an upload session is stored, which leaves the film partly
  // sent when the file is changed below.
  const isOnline = vi
    .spyOn(office, 'isOnline', 'get')
    .mockImplementation(() => office.sessions.list().length === 0);
  await office.sync();
  isOnline.mockRestore();

  // The text is repeated to fill 3000 bytes, the length asked for above, so the size gives no hint
  // that the content is different.
  const changed = Buffer.alloc(3000, '....ftypisom, but other frames');
  writeFileSync(join(office.root, id, 'original.mp4'), changed);
  await office.sync();
  expect(media.list()).toMatchObject([{ contentHash: hash('sha256', changed) }]);
});

it('tries one file while the cloud is full or out of reach, and reads none of them again', async () => {
  const { addComputer, asked, cloud, media, rules } = await startMediaChurch();
  const office = addComputer();
  office.engine.syncScope();
  for (const width of [64, 65, 66]) await office.addPhoto(`${width}.jpg`, width);
  // Both counters are cleared before the sync, so each result speaks of that one pass only.
  const tries = async () => {
    cloud.requests.length = 0;
    vi.mocked(hashFileSha256).mockClear();
    await office.sync();
    return { asked: asked('POST', INIT), read: vi.mocked(hashFileSha256).mock.calls.length };
  };

  // This fault has no limit and lasts until mend is called. The first pass may read files to hash
  // them; the one after it must manage with what was learned then.
  const mend = cloud.faults.add('POST /api/sync/media/init', { instead: 'hang-up' });
  await tries();
  office.outbox.makeDue();
  expect(await tries()).toEqual({ asked: 1, read: 0 });
  mend();

  rules.mediaQuotaBytes = 10;
  office.outbox.makeDue();
  await tries();
  // Three photos wait, but one refused request is enough to end the pass, and no file is hashed
  // again.
  expect(await tries()).toEqual({ asked: 1, read: 0 });

  rules.mediaQuotaBytes = 10 ** 9;
  // Nothing is made due by hand this time: once the quota allows it, an ordinary pass sends all
  // three.
  await office.sync();
  expect(media.list()).toHaveLength(3);
});

it('lets no photo wait behind the small pictures of those that have gone up', async () => {
  const { addComputer, cloud } = await startMediaChurch();
  const office = addComputer();
  for (const width of [64, 65, 66]) await office.addPhoto(`${width}.jpg`, width);
  const THUMB = 'POST /api/sync/media/{mediaId}/thumb/init';
  const held = Promise.withResolvers<void>();
  // Only the first request for a small picture is held, which keeps the pass open while another
  // photo is added.
  cloud.faults.add(THUMB, { until: held.promise, times: 1 });

  const pass = office.sync();
  // The new photo must come after the first small picture has been asked for, or it could simply
  // go up along with the other three.
  await vi.waitFor(() => expect(cloud.requests.some(({ path }) => /thumb\/init$/.test(path))).toBe(true));
  await office.addPhoto('Welcome.jpg', 400);
  const next = office.engine.syncNow();
  held.resolve();
  await Promise.all([pass, next]);

  const asked = cloud.requests.flatMap(({ path }) => /(media|thumb)\/init$/.exec(path)?.[1] ?? []);
  // After the held request the new photo goes first. Then come three small pictures, two left over
  // from the first photos and one for the new photo, which makes four for four photos.
  expect(asked).toEqual([...Array(3).fill('media'), 'thumb', 'media', ...Array(3).fill('thumb')]);
});
