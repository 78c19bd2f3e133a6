/*
 * Runs the real displays store against a stubbed desktop bridge, to check that outputs find their
 * screens again after rescans, replugs and restarts. A test connects screens with `scan`, gives
 * them roles or turns them down, scans a changed set and reads the result with `places`. The store
 * is shared by the tests, so its data is reset before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useDisplaysStore } from './displayOutputStore';
import { NO_DISPLAYS } from './displaysState';
import { type DisplayRecord, normalizeDisplay } from './outputRecords';

const store = useDisplaysStore.getState;
const getDisplays = vi.fn();

/** Every screen has the same mode unless it says otherwise, the operator's own included. */
const screen = (id: number, x: number, more: Partial<DisplayRecord> = {}) =>
  normalizeDisplay({ id, fingerprint: 'hd', bounds: { x, y: 0, width: 1920, height: 1080 }, ...more });

/**
 * The primary screen is always included, so `scan()` without arguments means that the others were
 * unplugged. It does not produce an empty list, after which the store would treat the next one as
 * the first since a restart.
 */
function scan(...screens: DisplayRecord[]) {
  getDisplays.mockResolvedValue([screen(1, 0, { isPrimary: true }), ...screens]);
  return store().refreshDisplays();
}

/**
 * Listed in the order of the outputs, not of the screens: `[3, 2]` means that the first output is
 * on screen 3.
 */
const places = () => store().outputs.map(({ displayId, enabled }) => (enabled ? displayId : 'off'));

beforeEach(() => {
  vi.stubGlobal('appAPI', { screens: { getDisplays } });
  // Merged into the store, so the data is emptied while the actions stay.
  useDisplaysStore.setState(NO_DISPLAYS);
});

const [A, B, C] = [{ hardwareId: 'SAM:1:a' }, { hardwareId: 'SAM:1:b' }, { hardwareId: 'SAM:1:c' }];
const LOW = { fingerprint: '720p' };

// Each row gives the hardware ids of screens 2 and 3, the screens of the later scan, and where
// MAIN and CONFIDENCE should then be. In the third row id 2 comes back with B and id 3 with A, so
// MAIN, which was on A, goes to 3 and the result is `[3, 2]`.
test.each([
  ['ids, though the screens were moved', [{}, {}], [screen(3, -3840), screen(2, -1920)], [2, 3]],
  ['ids, though one is in another mode', [{}, {}], [screen(3, 3840), screen(2, 1920, LOW)], [2, 3]],
  ['hardware ids, though the ids changed hands', [A, B], [screen(2, 1920, B), screen(3, 3840, A)], [3, 2]],
  ['hardware ids, in another mode', [A, B], [screen(2, 1920, { ...A, fingerprint: '30hz' })], [2, 'off']],
  ['hardware ids, and take no other screen', [A, B], [screen(8, 1920, C), screen(9, 3840, B)], ['off', 9]],
  ['places, when twins share a hardware id', [A, A], [screen(8, 3840, A), screen(9, 1920, A)], [9, 8]],
  ['order, when nothing else is left', [{}, {}], [screen(8, -3840), screen(9, -1920)], [8, 9]],
  ['nothing, rather than take the primary screen', [{}, {}], [screen(3, 3840)], ['off', 3]],
])('two outputs find their screens by %s', async (_by, [first, second], later, expected) => {
  await scan(screen(2, 1920, first), screen(3, 3840, second));
  store().assignDisplay(2, 'MAIN');
  store().assignDisplay(3, 'CONFIDENCE');

  await scan(...later);
  expect(places()).toEqual(expected);
});

// New ids on the other side of the desk leave neither id nor place to go by, and there are no
// hardware ids. All three names are equal, so the warning has to add the role to each.
test('alike screens that had to be guessed between are told apart by their roles where their names are alike', async () => {
  await scan(screen(2, 1920), screen(3, 3840), screen(4, 5760));
  store().assignDisplay(2, 'MAIN', 'Epson projector');
  store().assignDisplay(3, 'STREAM', 'Epson projector');
  store().assignDisplay(4, 'CONFIDENCE', 'Epson projector');

  await scan(screen(7, -5760), screen(8, -3840), screen(9, -1920));
  expect(useNotificationStore.getState().toasts[0]?.description).toBe(
    '"Epson projector" (Audience screen), "Epson projector" (Livestream) and "Epson projector" (Stage display) might be swapped. Flash the numbers to check.',
  );
});

// Run once with a hardware id and once without, because the two kinds of unused screen are
// remembered in separate lists.
test.each([[B], [{}]])(
  'a lost output does not move to a screen that is not in use (%j)',
  async (identity) => {
    await scan(screen(2, 1920), screen(3, 3840, identity));
    store().assignDisplay(2, 'MAIN');
    store().setScreenToDontUse(3);

    // The unused screen now stands exactly where the lost one stood, so a match by place alone
    // would wrongly light it up.
    await scan(screen(3, 1920, identity));
    expect(places()).toEqual(['off']);

    // A screen nobody has turned down may take the output, and since that settles its use, no
    // prompt is left open.
    store().onDisplayAdded(screen(4, -1920));
    expect(places()).toEqual([4]);
    expect(store().pendingNewDisplay).toBeNull();
  },
);

test('of two like screens that went off together, each gets its own output back, whichever comes first', async () => {
  await scan(screen(2, 1920), screen(3, 3840));
  store().assignDisplay(2, 'MAIN');
  store().assignDisplay(3, 'CONFIDENCE');
  await scan();

  // Screen 3 returns alone at x 1920, where screen 2 used to be. Its id must outweigh the place,
  // or it would take the output of screen 2.
  await scan(screen(3, 1920));
  expect(places()).toEqual(['off', 3]);
  await scan(screen(2, 1920), screen(3, 3840));
  expect(places()).toEqual([2, 3]);
});

test('a screen that moves up to the place of one that is not in use comes back after a loose cable', async () => {
  await scan(screen(2, 1920), screen(3, 3840));
  store().assignDisplay(3, 'MAIN');
  store().setScreenToDontUse(2);

  // With screen 2 gone, screen 3 slides from x 3840 to 1920, the place remembered for the unused
  // screen. After the unplug it must not be mistaken for that one.
  await scan(screen(3, 1920));
  await scan();
  await scan(screen(3, 1920));
  expect(places()).toEqual([3]);

  // The unused screen is still known when it returns: it gets no output and raises no prompt.
  await scan(screen(2, 1920), screen(3, 3840));
  expect([places(), store().pendingNewDisplay]).toEqual([[3], null]);
});

test('a failed scan keeps the outputs on', async () => {
  await scan(screen(2, 1920));
  store().assignDisplay(2, 'MAIN');

  // Calls the refresh directly, since `scan` would replace the rejection with a good answer.
  getDisplays.mockRejectedValue(new Error('No answer'));
  await store().refreshDisplays();
  expect([store().scanStatus, places()]).toEqual(['failed', [2]]);
});

// The answer is kept while the screen is away, as no other screen holds its id. When B appears
// under id 2, the entry for A is dropped and the prompt opens again.
test('"Not now" holds for that screen, but not for the next one under its id', async () => {
  await scan(screen(2, 1920, A));
  store().askAboutScreensLater([2]);
  await scan();
  await scan(screen(2, 1920, A));
  expect(store().pendingNewDisplay).toBeNull();

  await scan(screen(2, 1920, B));
  expect(store().pendingNewDisplay).toMatchObject(B);
});

test('an arrival is marked as new, and a change of mode is not', async () => {
  await scan();
  await scan(screen(2, 1920, { fingerprint: '60hz' }));
  expect(store().newDisplayFingerprints).toEqual(['60hz']);

  // Acknowledging empties only the list of new screens. The second mode joins the known ones
  // without counting as an arrival, and the primary screen's own `hd` is in neither list.
  store().acknowledgeNewDisplays();
  await scan(screen(2, 1920, { fingerprint: '30hz' }));
  expect(store()).toMatchObject({ newDisplayFingerprints: [], knownDisplayFingerprints: ['60hz', '30hz'] });
});

test("a restart that gives the projector's id to the operator's screen does not cover it", async () => {
  await scan(screen(2, 1920));
  store().assignDisplay(2, 'MAIN');
  const saved = store().outputs;

  // The laptop's lid is closed, and the projector is all that is left.
  getDisplays.mockResolvedValue([screen(2, 0, { isPrimary: true })]);
  // Within one session the earlier record of screen 2 shows that it is the same projector, so it
  // keeps its output although it is now primary.
  await store().refreshDisplays();
  expect(places()).toEqual([2]);

  // Keeping the outputs but dropping the displays imitates a restart. Nothing now ties id 2 to the
  // projector, so the primary screen is left uncovered.
  useDisplaysStore.setState({ ...NO_DISPLAYS, outputs: saved });
  await store().refreshDisplays();
  expect(places()).toEqual(['off']);
});

// A hardware id that two screens share cannot tell which of them was turned down. Screen 3 must
// stay dark when screen 2 goes, yet screen 4 with the same id may take over.
test('of two screens with one hardware id, the one turned down neither takes the output nor keeps it away', async () => {
  await scan(screen(2, 1920, A), screen(3, 3840, A));
  store().assignDisplay(2, 'MAIN');
  store().setScreenToDontUse(3);

  store().onDisplayRemoved(2);
  expect(places()).toEqual(['off']);

  store().onDisplayAdded(screen(4, 1920, A));
  expect(places()).toEqual([4]);
});

test('"Not now" to a projector that woke in a strange mode does not keep it dark in its usual one', async () => {
  await scan(screen(2, 1920));
  store().assignDisplay(2, 'MAIN');
  await scan();
  await scan(screen(2, 1920, LOW));
  store().askAboutScreensLater([2]);

  // The answer was given for the 720p mode, so it no longer holds back the screen in its usual
  // one. Once the output is on it, the entry is removed as well.
  await scan(screen(2, 1920));
  expect([places(), store().askLaterDisplays]).toEqual([[2], []]);
});

test.each([[{}], [A]])(
  'a restart remembers the twin that is not in use, and not the one that was put off (%j)',
  async (identity) => {
    const twin = (id: number, x: number) => screen(id, x, identity);
    const projector = twin(2, 1920);
    await scan(projector, twin(3, 3840), twin(4, 5760));
    store().assignDisplay(2, 'MAIN');
    store().setScreenToDontUse(3);
    store().askAboutScreensLater([4]);

    const { name = '', partialize = (state) => state } = useDisplaysStore.persist.getOptions();
    // The version has to equal the store's own, or the saved state would be discarded on
    // rehydration.
    const saved = JSON.stringify({ state: partialize(store()), version: 1 });
    async function restart(...screens: DisplayRecord[]) {
      // Must come before the saved text is written, because the persist middleware also stores the
      // state on each `setState` and would overwrite it.
      useDisplaysStore.setState(NO_DISPLAYS);
      localStorage.setItem(name, saved);
      await useDisplaysStore.persist.rehydrate();
      await scan(...screens);
    }

    await restart(twin(3, 1920));
    expect(places()).toEqual(['off']);
    store().onDisplayAdded(projector);
    expect(places()).toEqual([2]);

    // Where ids count the screens that are connected, the twin takes the projector's.
    for (const id of [8, 2]) {
      // Standing at x 3840, the twin is recognised as the unused one by its place, whether its id
      // is unknown or was the projector's.
      await restart(twin(id, 3840));
      expect([places(), store().pendingNewDisplay]).toEqual([['off'], null]);
    }
    // Id 3 belonged to the unused twin, but that one is already accounted for at x 3840, so the
    // arrival at the projector's place gets the output.
    store().onDisplayAdded(twin(3, 1920));
    expect(places()).toEqual([3]);

    // Both ids are new here, so the places decide: x 1920 was the projector's.
    await restart(twin(8, 1920), twin(9, 3840));
    expect(places()).toEqual([8]);

    // "Not now" is not part of the saved state, so screen 4 is asked about again.
    await restart(twin(2, 1920), twin(3, 3840), twin(4, 5760));
    expect(store().pendingNewDisplay).toMatchObject({ id: 4 });

    // Having only been put off, screen 4 is free to take the output when it is the only candidate.
    await restart(twin(4, 5760));
    expect(places()).toEqual([4]);
  },
);
