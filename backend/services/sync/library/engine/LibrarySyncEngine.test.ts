/*
 * Runs several computers and a cloud of one church against each other and checks that the library
 * ends up the same in both places, with nothing lost and nothing doubled. A test saves or deletes
 * on a computer, lets sync passes run in a chosen order, and then compares titles, statuses or
 * requests. The church is built anew before each test and shared through one variable, so faults
 * and rules set in a test end with it. The order of the computers in a sync call matters: a
 * computer hears only of what others sent before its own turn, which is why many tests sync the
 * first one again at the end.
 */
import { CHURCHES } from '@devcloud/churches';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { sha256Hex } from '../../sha256Hex';
import { getSyncHealth } from '../../status/syncHealth';
import type { TestComputer } from '../testing/TestComputer';
import { letTimePass, startTestChurch, sync } from '../testing/testChurch';

const GRACE = CHURCHES.grace.teamId;
const HOPE = CHURCHES.hope.teamId;
const PUSH = 'POST /api/sync/library/items';
const MANIFEST = 'GET /api/sync/library/manifest';
const PULL = 'GET /api/sync/library/items';
const DELETE = 'DELETE /api/sync/library/items';
/**
 * An answer put in place of the real one. Added without `times` it stays until it is cleared or
 * lifted, so a retry meets it too; with `times: 1` the next request gets through.
 */
const BUSY = { instead: { status: 503 } };

let church: Awaited<ReturnType<typeof startTestChurch>>;

beforeEach(async () => {
  church = await startTestChurch();
});

/**
 * The words and the title fall back to the id, so `song('a')` has the title "a" and one line "a",
 * while `song('a', 'old')` changes the words and leaves the title. The slide id is the same for
 * any song, so two songs with equal words and title differ in nothing but their own id.
 */
const song = (id: string, line = id, title = id) => ({ id, title, slides: [{ id: 's', lines: [line] }] });
/**
 * Gives each song the same number, so that the number cannot tell two of them apart and the name
 * and words have to.
 */
const numberedSong = (id: string, line: string, title: string) => ({
  ...song(id, line, title),
  ccli: '22025',
});

/**
 * Lists songs, decks and presets together, since a cloud library holds the three kinds side by
 * side. The plain sort puts capitals first: "Sample" comes before "deleted".
 */
const titlesInCloud = (teamId?: string) =>
  church
    .libraryOf(teamId)
    .list()
    .map(({ title }) => title)
    .sort();
/**
 * Covers songs alone. A test about decks or presets has to look into their own store or into the
 * cloud as well.
 */
const titlesOn = (computer: TestComputer) =>
  computer.songs
    .getAll()
    .map(({ title }) => title)
    .sort();
/**
 * Gives undefined for an item that the snapshot does not list, and for any item while the engine
 * is stopped, because a stopped engine answers with an empty status.
 */
const statusOf = (computer: TestComputer, id: string) =>
  computer.engine.getStatusSnapshot().items.find(({ localId }) => localId === id)?.status;

describe('a role that may not edit the library', () => {
  // Four changes are refused in one pass: a new song, an edit, a song's delete and a preset's
  // delete. The new song has no version in the cloud to go back to, so it stays and waits, whereas
  // the other three are undone from what the church has.
  it('keeps a new song here, puts back what was changed and deleted, and is asked again when it changes', async () => {
    const owner = await church.addComputer();
    await owner.save('song', song('kept', 'theirs'));
    await owner.save('song', song('deleted'));
    await owner.save('preset', { id: 'design', title: 'design', nodes: [] });
    await sync(owner);

    church.signIn('operator');
    const volunteer = await church.addComputer();
    volunteer.scope.canEditLibrary = false;
    // This deck is here before the first pass, and so is refused in it. The engine forgets
    // refusals of a first pass before it tells anybody, so no count of 1 may have been told.
    await volunteer.save('slide', { id: 'sample', title: 'Sample' });
    await sync(volunteer);
    expect(volunteer.told).not.toContainEqual(expect.objectContaining({ roleRefusedCount: 1 }));
    const idOf = (title: string) => volunteer.songs.getAll().find((each) => each.title === title)?.id ?? '';
    const [kept, deleted] = [idOf('kept'), idOf('deleted')];

    await volunteer.save('song', song('mine'));
    await volunteer.save('song', song(kept, 'ours', 'kept'));
    await volunteer.delete('song', deleted);
    await volunteer.delete('preset', volunteer.presets.rows.search()[0]?.id ?? '');
    await sync(volunteer);

    expect(titlesOn(volunteer)).toEqual(['deleted', 'kept', 'mine']);
    expect(volunteer.presets.rows.search()).toMatchObject([{ name: 'design' }]);
    expect(volunteer.songs.getById(kept)?.slides[0]?.lines).toEqual(['theirs']);
    expect(statusOf(volunteer, 'mine')).toBe('role_refused');
    expect(volunteer.told.at(-1)).toMatchObject({ roleRefusedCount: 4 });
    expect(titlesInCloud()).toEqual(['deleted', 'design', 'kept']);

    church.signIn('owner');
    volunteer.scope.canEditLibrary = true;
    await sync(volunteer);
    // The two items that had waited, "Sample" and "mine", go up once the role allows it. The
    // refused deletes are not made up for: "deleted" and "design" are still there.
    expect(titlesInCloud()).toEqual(['Sample', 'deleted', 'design', 'kept', 'mine']);
  });

  // Both computers have a preset with the id "starter" but another background. The church's navy
  // one takes the id, and the black one lives on under a new id and without a shared id, so it
  // counts as a design of its own.
  it("gets the church's version of a design that every computer begins with, and keeps its own as a copy", async () => {
    const starter = { id: 'starter', title: 'Night', nodes: [] };
    const owner = await church.addComputer();
    await owner.save('preset', { ...starter, canvasBackground: 'navy' });
    await sync(owner);

    church.signIn('operator');
    const volunteer = await church.addComputer();
    await volunteer.save('preset', { ...starter, canvasBackground: 'black' });
    await sync(volunteer, volunteer);
    const { files, rows } = volunteer.presets;
    expect(files.loadPresetFile('starter')).toMatchObject({ name: 'Night', canvasBackground: 'navy' });
    expect(rows.search().filter(({ id }) => id !== 'starter')).toMatchObject([
      { name: expect.stringContaining('conflicted copy'), sharedId: undefined },
    ]);
  });
});

it('keeps a copy of an edit that waited for somebody who may not send it', async () => {
  const computer = await church.addComputer();
  await computer.save('song', song('a', 'old'));
  await sync(computer);
  // The owner's edit has to be still in the queue when the next person signs in, so its push is
  // made to fail.
  church.faults.add(PUSH, BUSY);
  await computer.save('song', song('a', 'by the owner'));
  await sync(computer);
  church.faults.clear();

  computer.scope.teamId = '';
  // The engine compares the church of its run with the one in scope. Without this call while the
  // church is empty, it would find the same church before and after, and the owner's run would
  // simply go on.
  computer.engine.syncScope();
  church.signIn('operator');
  Object.assign(computer.scope, { teamId: GRACE, canEditLibrary: false });
  // A failed push waits for its next try, so the clock has to move before the queue is looked at
  // again.
  letTimePass();
  await sync(computer);
  const lines = computer.songs.getAll().map(({ slides }) => slides[0]?.lines[0]);
  expect(lines.sort()).toEqual(['by the owner', 'old']);
});

describe('what the cloud does not take', () => {
  // No time has to pass here: a pass whose pull succeeded offers what met a full storage again
  // right before it pushes.
  it('waits while there is no room, and goes up once there is', async () => {
    const computer = await church.addComputer();
    await computer.save('song', song('a'));
    church.rules.full.add(GRACE);
    await sync(computer);
    expect(statusOf(computer, 'a')).toBe('storage_full');

    church.rules.full.clear();
    await sync(computer);
    expect(statusOf(computer, 'a')).toBe('synced');
  });

  // The last column says how many refusals are set up. The path `items.1.title` counts from zero
  // and so points at the second song of the batch, and one refusal is enough to single it out.
  // Without a name it takes 2 + 1 = 3 refusals to get down to a single song.
  it.each([
    ['names', { detail: { code: 'INVALID_BODY', fields: ['items.1.title'] } }, 1],
    ['does not name', undefined, 3],
  ])('holds nothing else back when the cloud %s the item', async (_how, json, times) => {
    const computer = await church.addComputer();
    // Gets the first merge over with, so that the three saves meet an ordinary push.
    await sync(computer);
    for (const id of ['a', 'b', 'c']) await computer.save('song', song(id));

    // Without a name the batch is halved: a | b c, then b | c.
    if (times > 1) {
      church.faults.add(PUSH, { instead: { status: 422 }, times: 2 });
      church.faults.add(PUSH, { instead: { status: 422 }, times: 1 });
    } else {
      church.faults.add(PUSH, { instead: { status: 422, json }, times });
    }
    await sync(computer);

    const states = ['a', 'b', 'c'].map((id) => statusOf(computer, id));
    // Counts the failures instead of naming the song, as the two cases need not settle on the same
    // one.
    expect(states.filter((state) => state === 'error')).toHaveLength(1);
    expect(titlesInCloud()).toHaveLength(2);
  });

  // `sendNow` answers "left-behind" when its run is still the current one, the cloud has not
  // denied this person, and something is left in the queue. A 503 leaves the song there for later.
  // After a 403 waiting would not help, so a person who quits is not held up by it.
  it.each([
    [503, 'left-behind'],
    [403, 'sent'],
  ])(
    'is something to tell at a quit only when it can go up later: after a %i, %s',
    async (status, outcome) => {
      const computer = await church.addComputer();
      // Needed for the 403 case: before the first merge a drain turns into a pull and a push, and
      // that path does not record whether the cloud denied the person.
      await sync(computer);
      church.faults.add(PUSH, { instead: { status, json: { detail: { code: 'NOT_A_MEMBER' } } } });
      await computer.save('song', song('a'));
      expect(await computer.engine.sendNow()).toBe(outcome);
    },
  );

  it('is not called synced during an outage', async () => {
    const computer = await church.addComputer();
    await sync(computer);
    const { lastSyncedAt } = getSyncHealth();
    await computer.save('song', song('a'));

    church.faults.add(PUSH, BUSY);
    // The two drains fail to count for different reasons. The first meets the 503. The second
    // finds the song still waiting for its next try, sends nothing, and has 0 pushed and 0
    // deleted, which is no proof that the cloud answers.
    await computer.engine.drainNow();
    await computer.engine.drainNow();
    expect(getSyncHealth().lastSyncedAt).toBe(lastSyncedAt);

    church.faults.clear();
    letTimePass();
    await computer.engine.drainNow();
    expect(getSyncHealth().lastSyncedAt).not.toBe(lastSyncedAt);
  });

  it('goes up as soon as the cloud is back, and what the church has comes down', async () => {
    const [computer, other] = [await church.addComputer(), await church.addComputer()];
    await sync(computer);
    await computer.save('song', song('mine'));
    // With the manifest failing too, the engine owes a pull as well as a push, and a retry has to
    // make up for both.
    for (const request of [PUSH, MANIFEST] as const) church.faults.add(request, BUSY);
    await sync(computer);
    await computer.engine.drainNow();

    church.faults.clear();
    await other.save('song', song('theirs'));
    await sync(other);
    // No clock is moved here, in contrast to the tests that wait out a pause between tries:
    // `retryWaiting` makes the queue due at once and then pulls and pushes in a turn of its own.
    computer.engine.retryWaiting();
    await computer.engine.whenIdle();
    expect([titlesInCloud(), titlesOn(computer)]).toEqual([
      ['mine', 'theirs'],
      ['mine', 'theirs'],
    ]);
  });
});

describe('a first merge', () => {
  // Both computers have the same song under different ids, "grace" and "own-grace". A second
  // "Grace" in any of these lists would mean that the church's song was put beside its twin
  // instead of being matched with it, also when the first push fails halfway through the merge.
  it('adopts what the church has already, and is finished before anything is pulled', async () => {
    const first = await church.addComputer();
    await first.save('song', song('grace', 'amazing', 'Grace'));
    await sync(first);

    const second = await church.addComputer();
    await second.save('song', song('own-grace', 'amazing', 'Grace'));
    await second.save('song', song('other'));
    church.faults.add(PUSH, BUSY);
    await sync(second);
    expect(titlesOn(second)).toEqual(['Grace', 'other']);

    church.faults.clear();
    letTimePass();
    await sync(second, first);
    expect(titlesOn(second)).toEqual(['Grace', 'other']);
    expect(titlesOn(first)).toEqual(['Grace', 'other']);
  });

  it('doubles nothing when the first push is refused and everything is tried again at once', async () => {
    const [first, second] = [await church.addComputer(), await church.addComputer()];
    // The slide ids are built from the deck's id, so the two decks differ in them ("deck-1" and
    // "own-deck-1") although they say the same. The song below gets another slide id for the same
    // reason: a match must not depend on these.
    const deck = (id: string) => ({ id, title: 'Sermon', slides: [{ id: `${id}-1`, text: 'Grace' }] });
    await first.save('song', song('grace', 'amazing', 'Grace'));
    await first.save('slide', deck('deck'));
    await sync(first);

    await second.save('song', {
      ...song('own-grace', 'amazing', 'Grace'),
      slides: [{ id: 'x', lines: ['amazing'] }],
    });
    await second.save('slide', deck('own-deck'));
    church.faults.add(PUSH, { instead: { status: 429 }, times: 1 });
    await sync(second, first);

    expect(titlesInCloud()).toEqual(['Grace', 'Sermon']);
    expect([titlesOn(first), titlesOn(second)]).toEqual([['Grace'], ['Grace']]);
  });

  // An unfinished merge sets a time before which a drain returns without a request. Otherwise each
  // save during an outage would start the whole merge over, which the count of requests would
  // show.
  it('is not asked for again and again by what waits to go up', async () => {
    const computer = await church.addComputer();
    await computer.save('song', song('a'));
    church.faults.add(PUSH, BUSY);
    await sync(computer);

    const before = church.requests.length;
    await computer.engine.drainNow();
    expect(church.requests).toHaveLength(before);

    church.faults.clear();
    letTimePass();
    await computer.engine.drainNow();
    expect(titlesInCloud()).toEqual(['a']);
  });

  // A paused library takes nothing but can still be read. So "theirs" comes down and "Grace" is
  // matched by its content during the pause, while "ours" has to wait until the pause ends.
  it("brings a paused library down, and knows the church's songs that are here already", async () => {
    const [first, second] = [await church.addComputer(), await church.addComputer()];
    await first.save('song', song('grace', 'amazing', 'Grace'));
    await first.save('song', song('theirs'));
    await sync(first);

    church.rules.paused.add(GRACE);
    await second.save('song', {
      ...song('own-grace', 'amazing', 'Grace'),
      slides: [{ id: 'x', lines: ['amazing'] }],
    });
    await second.save('song', song('ours'));
    await sync(second);
    expect(titlesOn(second)).toEqual(['Grace', 'ours', 'theirs']);

    church.rules.paused.clear();
    letTimePass();
    await sync(second, first);
    expect([titlesInCloud(), titlesOn(first)]).toEqual([titlesOn(second), titlesOn(second)]);
  });

  // In the first case the words follow the title, in the second both songs have the same words, so
  // that there only the title is left to tell them apart. The second computer saves them in the
  // opposite order, so a match by position would pair the wrong ones.
  it.each([
    ['two arrangements of one song', (title: string) => title],
    ['a song and its copy', () => 'amazing'],
  ])('keeps %s apart, without calling them a clash', async (_what, wordsOf) => {
    const [first, second] = [await church.addComputer(), await church.addComputer()];
    const arrangement = (id: string, title: string) => numberedSong(id, wordsOf(title), title);
    await first.save('song', arrangement('a', 'Grace'));
    await first.save('song', arrangement('b', 'Grace (gospel)'));
    await second.save('song', arrangement('own-b', 'Grace (gospel)'));
    await second.save('song', arrangement('own-a', 'Grace'));
    await sync(first, second, first);

    // Comparing with an array checks its length too: there are exactly two items, and neither is a
    // conflicted copy.
    expect(church.libraryOf().list()).toMatchObject([{ conflictOf: null }, { conflictOf: null }]);
    expect([titlesOn(first), titlesOn(second)]).toEqual([titlesInCloud(), titlesInCloud()]);
    expect(['a', 'b'].map((id) => statusOf(first, id))).toEqual(['synced', 'synced']);
  });

  // The second computer still has "Grace" with the old words when the church's says "corrected".
  // The name pairs them, and since the words differ, both versions are kept, one as a copy. "Grace
  // (gospel)" has the same number but must not be taken for the other side of that clash.
  it('knows a song whose words were changed by its name, and not for another arrangement', async () => {
    const [first, second] = [await church.addComputer(), await church.addComputer()];
    const arrangement = (id: string, title: string, line = title) => ({
      ...song(id, line, title),
      ccli: '22025',
    });
    await first.save('song', arrangement('a', 'Grace'));
    await sync(first);
    await first.save('song', arrangement('a', 'Grace', 'corrected'));
    await second.save('song', arrangement('own-b', 'Grace (gospel)'));
    await second.save('song', arrangement('own-a', 'Grace'));
    await sync(first, second, first);

    const expected = ['Grace', expect.stringMatching(/^Grace \(conflicted copy/), 'Grace (gospel)'];
    expect([titlesOn(first), titlesOn(second)]).toEqual([expected, expected]);
  });

  it('doubles no arrangement that the cloud first took for another one', async () => {
    const [first, second] = [await church.addComputer(), await church.addComputer()];
    const arrangement = (id: string, title: string) => ({ ...song(id, title, title), ccli: '22025' });
    await first.save('song', arrangement('a', 'Grace'));
    await sync(first);
    await second.save('song', arrangement('own-b', 'Grace (gospel)'));
    // Stops the bodies alone: the manifest and the push are requests of their own and go on
    // answering. The second computer can therefore send its gospel version but cannot fetch the
    // song that the cloud may have paired it with.
    church.faults.add(PULL, BUSY);
    await sync(second);
    church.faults.clear();

    await first.save('song', arrangement('b', 'Grace (gospel)'));
    await sync(first);
    await second.save('song', arrangement('own-a', 'Grace'));
    // By now the church has both arrangements and so does the second computer, under ids of its
    // own. The pause lets it read but not send, so it has to sort out the pairs from what it
    // reads.
    church.rules.paused.add(GRACE);
    await sync(second);
    church.rules.paused.clear();
    letTimePass();
    await sync(second, first);

    const expected = ['Grace', 'Grace (gospel)'];
    expect([titlesInCloud(), titlesOn(first), titlesOn(second)]).toEqual([expected, expected, expected]);
  });

  it('doubles no song that two computers still have as it was before the church renamed it', async () => {
    const [first, ...others] = [
      await church.addComputer(),
      await church.addComputer(),
      await church.addComputer(),
    ];
    const arrangement = (id: string, title: string) => ({ ...song(id, title, title), ccli: '22025' });
    await first.save('song', arrangement('a', 'Grace'));
    await sync(first);
    await first.save('song', arrangement('a', 'Amazing'));
    for (const [index, computer] of others.entries()) {
      await computer.save('song', arrangement(`gospel-${index}`, 'Grace (gospel)'));
      await computer.save('song', arrangement(`own-${index}`, 'Grace'));
    }
    // Two rounds are needed. In the first, the rename goes up before the others merge, and the
    // last computer sends after the one before it has had its turn. The second round brings those
    // late changes to everybody.
    await sync(first, ...others, first, ...others);

    // Two copies are right here, as many as there are computers that still had the old "Grace".
    // The gospel version, which both had too, must appear once.
    const copy = expect.stringMatching(/^Grace \(conflicted copy/);
    expect(titlesInCloud()).toEqual(['Amazing', copy, copy, 'Grace (gospel)']);
    for (const computer of [first, ...others]) expect(titlesOn(computer)).toEqual(titlesInCloud());
  });

  it('doubles no song that two computers kept through a pause beside one of another name', async () => {
    const [first, ...others] = [
      await church.addComputer(),
      await church.addComputer(),
      await church.addComputer(),
    ];
    await first.save('song', numberedSong('a', 'amazing', 'Amazing'));
    await sync(first);
    church.rules.paused.add(GRACE);
    // These songs share the number and the words with "Amazing" and differ from it in name alone.
    // The two of them are equal to each other, so together they must end as one "Grace" and not as
    // a part of "Amazing".
    for (const [index, computer] of others.entries())
      await computer.save('song', numberedSong(`own-${index}`, 'amazing', 'Grace'));
    await sync(...others);

    church.rules.paused.clear();
    letTimePass();
    // Both send before either hears of the other.
    for (const { engine } of others) await engine.drainNow();
    await sync(first, ...others);
    for (const computer of [first, ...others]) expect(titlesOn(computer)).toEqual(['Amazing', 'Grace']);
  });

  // The cloud's item began as "first" / "Grace" and now reads "second" / "Amazing". After the
  // ledger is lost, song "a" points to it by id and "imported" by those first words. Two local
  // songs claiming one item could send the merge round in circles, so it matters already that the
  // last sync returns.
  it('comes to an end when the cloud knows two songs here as one, by its id and first words', async () => {
    const computer = await church.addComputer();
    await computer.save('song', numberedSong('a', 'first', 'Grace'));
    await sync(computer);
    await computer.save('song', numberedSong('a', 'second', 'Amazing'));
    await sync(computer);

    // Keeps sync at rest until both songs are in place, so that one merge meets them together.
    computer.isSignedIn = false;
    await computer.relaunch({ withoutLedger: true });
    await computer.save('song', numberedSong('a', 'third', 'Grace'));
    await computer.save('song', numberedSong('imported', 'first', 'Grace'));
    computer.isSignedIn = true;
    await sync(computer);
    expect(titlesInCloud()).toEqual(['Amazing', 'Grace', expect.stringMatching(/^Grace \(conflicted copy/)]);
  });

  it('sends nothing again after the ledger was lost, not even a conflicted copy', async () => {
    const [first, second] = [await church.addComputer(), await church.addComputer()];
    await first.save('song', song('a', 'old'));
    await sync(first, second);
    const [{ id } = { id: '' }] = second.songs.getAll();
    // Both edit the same song before either hears of the other, which leaves each computer with
    // the song and a conflicted copy. That is the state in which the ledger is then lost.
    await first.save('song', song('a', 'ours'));
    await second.save('song', song(id, 'theirs', 'a'));
    await sync(first, second, first);
    expect(titlesOn(first)).toHaveLength(2);

    const before = church.requests.length;
    await first.relaunch({ withoutLedger: true });
    await sync(first);
    // Looks at any POST, whatever its path. Without its ledger the computer has to recognise both
    // the song and the copy from the manifest alone, since sending them again could double them.
    expect(church.requests.slice(before).filter(({ method }) => method === 'POST')).toEqual([]);

    await first.save('song', song('a', 'edited since'));
    await sync(first, second);
    expect([titlesInCloud(), titlesOn(second)]).toEqual([titlesOn(first), titlesOn(first)]);
  });

  it('takes in more songs than the queue holds', async () => {
    // The second argument keeps the queue at 200, so the 250 songs cannot wait in it together and
    // have to be let in bit by bit.
    const computer = await church.addComputer('Booth', 200);
    const songs = Array.from({ length: 250 }, (_, index) => song(`song-${index}`));
    computer.songs.bulkUpsert(songs);
    await sync(computer);
    expect(church.libraryOf().list()).toHaveLength(songs.length);
  });
});

it('offers another church all items and none of the old queue', async () => {
  const computer = await church.addComputer();
  await computer.save('song', song('a'));
  await sync(computer);
  await computer.save('song', song('b'));
  await computer.delete('song', 'a');
  // Waits until the save and the delete have reached the queue, but not for the timer that sends
  // them. They are thus still unsent when the church changes: the delete of "a" must not reach the
  // first church, nor may "a" turn up in the second.
  await computer.engine.whenIdle();

  // Signed out on the way, as when a person leaves one church and joins the next.
  computer.scope.teamId = '';
  computer.engine.syncScope();
  computer.scope.teamId = HOPE;
  church.signIn('guest');
  await sync(computer);

  expect(titlesInCloud(GRACE)).toEqual(['a']);
  expect(titlesInCloud(HOPE)).toEqual(['b']);
});

/**
 * The same pair of id and text makes an item of any kind. The text is used as the title and as the
 * content, and falls back to the id, so items with equal text match across computers whatever
 * their ids are.
 */
const ITEMS = [
  ['song', (id: string, text = id) => song(id, text, text)],
  ['slide', (id: string, text = id) => ({ id, title: text, slides: [{ id: 's', text }] })],
  ['preset', (id: string, text = id) => ({ id, title: text, nodes: [{ id: 'n', text }] })],
] as const;

it.each(ITEMS)(
  'keeps the id by which a service names a %s, also of one that both had before',
  async (kind, itemOf) => {
    const [office, booth] = [await church.addComputer(), await church.addComputer()];
    await office.save(kind, itemOf('blue', 'Blue'));
    await office.save(kind, itemOf('red', 'Red'));
    await booth.save(kind, itemOf('our-red', 'Red'));
    await sync(office, booth, office);

    // A shared id is noted where the local id differs from the one the church uses. The booth had
    // its own "our-red", which keeps that id and gets "red" as its shared one. "blue" came down
    // under the church's id and needs none.
    const sharedIds = (computer: TestComputer) => {
      const store = computer.stores.of(kind);
      return Object.fromEntries(store.listLocalIds().map((id) => [id, store.readLocal(id)?.data.sharedId]));
    };
    expect(sharedIds(office)).toEqual({ blue: undefined, red: undefined });
    expect(sharedIds(booth)).toEqual({ blue: undefined, 'our-red': 'red' });
    expect(titlesInCloud()).toEqual(['Blue', 'Red']);
  },
);

it('has songs and decks name a design that both had before so that each computer finds it', async () => {
  const [office, booth] = [await church.addComputer(), await church.addComputer()];
  for (const [computer, id] of [
    [office, 'red'],
    [booth, 'our-red'],
  ] as const)
    await computer.save('preset', { id, title: 'Red', nodes: [] });
  await booth.save('song', { ...song('hymn'), defaultPreset: 'our-red' });
  await booth.save('slide', { id: 'notices', title: 'Notices', slides: [], presetId: 'our-red' });
  await sync(office, booth, office);

  // At the booth the design is still stored as "our-red", yet the song and the deck must name it
  // "red". The office has no "our-red", so that name would lead nowhere there.
  for (const { songs, slides } of [office, booth])
    expect([songs.getById('hymn')?.defaultPreset, slides.getById('notices')?.presetId]).toEqual([
      'red',
      'red',
    ]);
  expect(titlesInCloud()).toEqual(['Notices', 'Red', 'hymn']);
});

it('leaves a song its design where another one here has the id that the church gives that', async () => {
  const booth = await church.addComputer();
  await booth.save('preset', { id: 'red', title: 'Our Red', nodes: [] });
  // The church's "red" lives here as "red-2", because "red" is taken by another design. Were the
  // song's reference changed to the shared id, it would point at "Our Red" on this computer.
  await booth.write('preset', { id: 'red-2', sharedId: 'red', title: 'Red', nodes: [] });
  await booth.save('song', { ...song('hymn'), defaultPreset: 'red-2' });
  await sync(booth);

  expect(booth.songs.getById('hymn')?.defaultPreset).toBe('red-2');
});

it('leaves a design as another client of the cloud wrote it, without an id', async () => {
  const [office, booth] = [await church.addComputer(), await church.addComputer()];
  await office.save('preset', { id: 'blue', title: 'Blue', nodes: [] });
  await sync(office, booth);

  const cloud = church.libraryOf();
  const [written] = cloud.list();
  if (!written) throw new Error('The design is not in the cloud');
  const body = '{"name":"Navy","nodes":[]}';
  const { itemId, revision } = written;
  // Based on the current revision, so the push counts as a plain edit and raises the revision by
  // one. The hash is taken from the very text that is sent, as the body is compared as text
  // further down.
  const push = { pushId: 'p', itemId, kind: 'preset', bodyVersion: 1, baseRevision: revision } as const;
  const text = { title: 'Navy', body, contentHash: sha256Hex(body), hasOmittedScripture: false };
  cloud.push({ ...push, ...text, conflictOf: null }, false);
  await sync(office, booth, office, booth);

  // After two more rounds the body and the revision are still those of the other client. A
  // computer that added an id of its own to the design would have raised the revision again.
  expect(cloud.list()).toMatchObject([{ body, revision: revision + 1 }]);
  expect(booth.presets.rows.search()).toMatchObject([{ id: 'blue', name: 'Navy' }]);
});

it.each(ITEMS)(
  'takes a %s that an earlier version synced without its id for one in step',
  async (kind, itemOf) => {
    const [office, booth] = [await church.addComputer(), await church.addComputer()];
    await office.write(kind, { ...itemOf('blue'), sharedId: null });
    await sync(office, booth);
    const store = booth.stores.of(kind);
    const [id = ''] = store.listLocalIds();
    const { title = '', data } = store.readLocal(id) ?? {};
    await booth.write(kind, { ...data, id, title, sharedId: undefined });

    church.signIn('operator');
    booth.scope.canEditLibrary = false;
    // A new run compares the contents of the library with the ledger before its first pull. The
    // record now lacks a shared id, and that alone must not look like an edit: the one local id
    // shows that no copy was made, and revision 1 that nothing was sent.
    await booth.relaunch();
    await sync(booth);
    expect(booth.stores.of(kind).listLocalIds()).toEqual([id]);
    expect(church.libraryOf().list()).toMatchObject([{ revision: 1 }]);
  },
);

it('keeps an edit that arrived while an editor was open here', async () => {
  const [first, second] = [await church.addComputer('Booth'), await church.addComputer('Office')];
  await first.save('song', song('a'));
  await sync(first, second);
  // Holds the song as it was before the booth's edit comes in, just as an open editor would. It is
  // saved later over the newer version.
  const opened = second.songs.getAll()[0] ?? song('');

  await first.save('song', song('a', 'from the booth'));
  await sync(first, second);
  await second.save('song', { ...opened, slides: [{ id: 's', lines: ['from the office'] }] });
  await sync(second, first);

  for (const computer of [first, second]) {
    const linesOf = computer.songs.getAll().map(({ title, slides }) => [title, slides[0]?.lines[0]]);
    // The copy's title begins with "a" and so sorts behind the plain "a", which makes it the
    // second entry. The name is read from the computer because it contains more than the test can
    // know beforehand.
    expect(Object.fromEntries(linesOf)).toEqual({
      a: 'from the booth',
      [titlesOn(computer)[1] ?? '']: 'from the office',
    });
  }
});

it.each(['new', 'edited'])(
  'goes on with a %s song whose answer was lost in a crash, without a copy',
  async (kind) => {
    const computer = await church.addComputer();
    await sync(computer);
    await computer.save('song', song('a'));
    if (kind === 'edited') {
      await sync(computer);
      await computer.save('song', song('a', 'first words'));
    }
    // The cloud stores the song, but the connection drops before the answer. The computer must
    // later recognise its own words in the cloud instead of taking them for somebody else's edit,
    // which would end in a conflicted copy.
    church.faults.add(PUSH, { instead: 'hang-up', tookEffect: true, times: 1 });
    await sync(computer);
    await computer.crash();
    await computer.save('song', song('a', 'last words'));

    for (let pass = 0; pass < 2; pass++) {
      letTimePass();
      await sync(computer);
    }
    expect([titlesOn(computer), titlesInCloud()]).toEqual([['a'], ['a']]);
    expect(computer.songs.getAll()[0]?.slides[0]?.lines).toEqual(['last words']);
    expect(church.libraryOf().list()[0]?.body).toContain('last words');
  },
);

it.each(['edited', 'deleted'])(
  'reports no trouble with a design that is deleted here while it clashes with one that was %s elsewhere',
  async (change) => {
    const design = (words: string) => ({ id: 'design', title: 'Night', nodes: [{ id: 'n', text: words }] });
    const office = await church.addComputer();
    await office.save('preset', design('first'));
    await sync(office);
    const booth = await church.addComputer();
    await sync(booth);

    if (change === 'edited') await office.save('preset', design('theirs'));
    else await office.delete('preset', 'design');
    await sync(office);
    await booth.save('preset', design('ours'));
    // Puts the delete into the narrow gap between the moment the engine decides to make a copy and
    // the moment the copy is made. The copy then runs on a design that is gone, and it must end
    // quietly, with no error noted and no preset left.
    vi.spyOn(booth.presets, 'inTurn').mockImplementationOnce(async (copy) => {
      await booth.delete('preset', 'design');
      return copy();
    });
    await sync(booth);
    expect(booth.state.listByState('error')).toEqual([]);
    expect(booth.presets.rows.search()).toEqual([]);
  },
);

it("asks for the church's list of photos before a first merge, and again as soon as the line is back", async () => {
  const booth = await church.addComputer();
  await booth.save('song', song('ours'));
  const onListed = vi.fn();
  booth.engine.requestMediaSeed(onListed);
  // Returns a function that takes away this one fault. While pushes fail, the merge cannot finish,
  // yet the list has to arrive, because it is fetched ahead of the merge. The later passes must
  // not deliver it a second time.
  const lift = church.faults.add(PUSH, BUSY);
  await sync(booth);
  expect(onListed).toHaveBeenCalledTimes(1);
  lift();
  letTimePass();
  await sync(booth);

  // Fails once, so the request for the list stays open while nothing else may be owed.
  // `retryWaiting` has to count that open request as a reason to run.
  church.faults.add(MANIFEST, { ...BUSY, times: 1 });
  booth.engine.requestMediaSeed(onListed);
  await booth.engine.whenIdle();
  expect(onListed).toHaveBeenCalledTimes(1);
  booth.engine.retryWaiting();
  await booth.engine.whenIdle();
  expect(onListed).toHaveBeenCalledTimes(2);
});

describe('a delete', () => {
  // In both cases the engine gets no chance to queue the delete properly. What counts is that the
  // ledger is marked at the moment of the delete, even while sync is stopped; without that mark
  // the next pull would bring the items back.
  it.each(['in the moment of a crash', 'while signed out'])('for good %s stays one', async (when) => {
    const computer = await church.addComputer();
    await computer.save('preset', { id: 'design', title: 'Design', nodes: [] });
    await computer.save('song', song('purged'));
    await sync(computer);
    expect(titlesInCloud()).toEqual(['Design', 'purged']);

    if (when === 'while signed out') computer.engine.stop();
    await computer.delete('song', 'purged');
    // Takes the song out of the trash too, so that nothing but the ledger still knows of it.
    computer.songs.trash.emptyAll();
    await computer.delete('preset', 'design');
    if (when !== 'while signed out') await computer.crash();

    await sync(computer);
    expect([titlesOn(computer), computer.presets.rows.search(), titlesInCloud()]).toEqual([[], [], []]);
  });

  // The cloud has the item, but this computer never heard so. A delete that trusted the missing
  // answer would drop the push and leave the item in the cloud. In the "edited since" cases a
  // newer version comes in between and must not hide the first one.
  it.each([
    ['song', 'sent'],
    ['preset', 'sent'],
    ['preset', 'edited since'],
    ['song', 'edited since'],
  ] as const)(
    'reaches the cloud although the answer to the first push of a %s was lost, %s',
    async (kind, when) => {
      const computer = await church.addComputer();
      const item = (line: string) =>
        kind === 'song' ? song('a', line) : { id: 'a', title: 'a', nodes: [{ id: 'n', text: line }] };
      await sync(computer);
      await computer.save(kind, item('old'));
      church.faults.add(PUSH, { instead: 'hang-up', tookEffect: true, times: 1 });
      await computer.engine.drainNow();
      expect(titlesInCloud()).toEqual(['a']);

      if (when === 'edited since') await computer.save(kind, item('new'));
      await computer.delete(kind, 'a');
      letTimePass();
      await computer.engine.drainNow();
      // Two full passes follow the drain to show that the item does not come down again after its
      // delete.
      await sync(computer);
      letTimePass();
      await sync(computer);
      expect([titlesOn(computer), computer.presets.rows.search(), titlesInCloud()]).toEqual([[], [], []]);
    },
  );

  it('goes to Recently Deleted elsewhere, where an edit that was not sent becomes a copy', async () => {
    const [first, second] = [await church.addComputer('Booth'), await church.addComputer('Office')];
    await first.save('song', song('a'));
    await sync(first, second);
    const id = second.songs.getAll()[0]?.id ?? '';

    await first.delete('song', 'a');
    await sync(first);
    // The edit is made while the engine is stopped, so it is not announced and has to be found by
    // comparing the library with the ledger at the next start, before the delete from elsewhere is
    // applied.
    second.engine.stop();
    await second.save('song', song(id, 'edited', 'a'));
    await sync(second, first);

    expect(titlesOn(second)).toEqual([expect.stringMatching(/^a \(conflicted copy — Office, /)]);
    expect(titlesOn(first)).toEqual(titlesOn(second));
    expect(second.songs.trash.listDeleted().map((entry) => entry.id)).toEqual([id]);
  });

  it('is taken back when the item was restored before it was sent', async () => {
    const computer = await church.addComputer();
    await computer.save('song', song('a'));
    await sync(computer);
    // Keeps the delete in the queue long enough for the song to be restored. Sending it afterwards
    // would remove a song that is back in use.
    church.faults.add(DELETE, { ...BUSY, times: 1 });
    await computer.delete('song', 'a');
    await sync(computer);

    computer.songs.trash.restore(['a']);
    letTimePass();
    await sync(computer);
    expect([titlesOn(computer), titlesInCloud()]).toEqual([['a'], ['a']]);
  });
});

describe('a pull', () => {
  it('asks again for a body that arrived damaged', async () => {
    const [first, second] = [await church.addComputer(), await church.addComputer()];
    await first.save('song', song('a'));
    await sync(first);
    const [item] = church.libraryOf().pull(
      church
        .libraryOf()
        .list()
        .map(({ itemId }) => itemId),
    ).items;
    // Just the body is exchanged and the rest of the item stays real, so the two no longer fit
    // together. Two such answers are prepared and the first sync must write neither; the next one
    // gets the true body.
    const damaged = { items: [{ ...item, body: '{}' }], missing: [] };
    church.faults.add(PULL, { instead: { json: damaged }, times: 2 });

    await sync(second);
    expect(titlesOn(second)).toEqual([]);
    await sync(second);
    expect(titlesOn(second)).toEqual(['a']);
  });

  // Unlike a delete by a member, this one leaves the song on the computer, with the status
  // "removed" and its own count. An edit must not bring it back to the cloud.
  it('leaves alone what support took down, and never sends it again', async () => {
    const [first, second] = [await church.addComputer(), await church.addComputer()];
    await first.save('song', song('a'));
    await sync(first, second);
    church.libraryOf().delete(church.libraryOf().list()[0]?.itemId ?? '', 'copyright');

    await sync(second);
    const { id = '' } = second.songs.getAll()[0] ?? {};
    expect([titlesOn(second), statusOf(second, id)]).toEqual([['a'], 'removed']);
    expect(second.told.at(-1)).toMatchObject({ copyrightRemovedCount: 1 });

    await second.save('song', song(id, 'edited'));
    await sync(second);
    expect(titlesInCloud()).toEqual([]);
  });

  // With the tombstone gone, the cloud merely lacks the song and does not say that anybody deleted
  // it. A missing entry is no proof of a delete, so the song stays here and goes up again.
  it('keeps an unchanged song whose delete the cloud has forgotten', async () => {
    const [first, second] = [await church.addComputer(), await church.addComputer()];
    await first.save('song', song('a'));
    await sync(first, second);
    second.engine.stop();

    await first.delete('song', 'a');
    await sync(first);
    church.libraryOf().purgeTombstones();
    await sync(second);
    expect([titlesOn(second), titlesInCloud()]).toEqual([['a'], ['a']]);
  });
});
