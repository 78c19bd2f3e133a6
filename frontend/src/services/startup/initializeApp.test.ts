/*
 * Starts the app over stubbed bridge APIs and checks what it makes of crashes, failed loads,
 * restores and the settings of older services. startPage stubs the globals, resets the modules and
 * only then imports the stores and initializeApp, so each test has stores of its own. Tests must
 * work with what it hands back, or import after it, since a store imported at the top belongs to
 * an earlier set of modules.
 */
import type { ListRequest } from '@shared/bridge/serviceRecord';
import type { LoadTimelineReply } from '@shared/bridge/timeline';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { serializeTimeline } from '@shared/timeline/timeline';
import { afterEach, expect, test, vi } from 'vitest';
import { SERVICE_QUIET_END_MS } from '@/services/serviceRecord/createServiceTracker';
import { rememberShow } from '@/stores/live/showStore';
// Every test loads the page anew. The first load is the slow one, and here it takes none of a test's time.
import './initializeApp';

// Vitest moves this above the imports, and it outlasts the module resets, so no start here sets up
// the real Bible store.
vi.mock('@/services/bible/bibleCatalogRefresh', () => ({ initializeBibleStore: async () => {} }));

afterEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

const SAVED_AT = '2026-03-01T09:30:00.000Z';
/**
 * `more` is spread last and can replace anything, even the timeline drawn by the sketch.
 */
const saved = (sketch: string, more = {}) =>
  ({
    success: true,
    ...serializeTimeline(timelineOf(sketch)),
    itemCount: 0,
    savedAt: SAVED_AT,
    openOutcome: 'opened',
    ...more,
  }) as const;

/** A fresh page over a main process that answers each load with the next of `loads`. */
async function startPage(
  loads: Array<LoadTimelineReply | Error>,
  crash = { crashed: false, checkpointExists: false },
  { hasPageDied = false, aired = [] as { slideId: string; at: number }[] } = {},
) {
  const shownAt = aired.at(-1)?.at ?? 0;
  // After so long a silence the record no longer counts as open. The list below then answers a
  // request for open records with none, and gives the record only when asked without that status.
  const hasRecordEnded = hasPageDied && Date.now() - shownAt > SERVICE_QUIET_END_MS;
  const succeed = (more = {}) => vi.fn(async () => ({ success: true, ...more }));
  const timelineAPI = {
    loadTimeline: async () => {
      // The last reply is never used up, so a single one answers however many loads come.
      const reply = loads.length > 1 ? loads.shift() : loads[0];
      if (reply instanceof Error) throw reply;
      return reply;
    },
    restoreCheckpoint: async () => saved('old'),
    getCrashStatus: succeed(crash),
    saveTimeline: succeed(),
    markCrashHandled: succeed(),
    acknowledgeOpenOutcome: succeed(),
  };
  vi.stubGlobal('timelineAPI', timelineAPI);
  vi.stubGlobal('appAPI', {
    sendInitProgress() {},
    crash: { consumeRendererRecovery: async () => (hasPageDied ? { kind: 'recovered' } : null) },
    presets: {
      list: succeed({ data: [] }),
      listPacks: succeed({ packs: [] }),
      load: succeed({ success: false }),
    },
  });

  vi.stubGlobal('serviceRecordAPI', {
    list: async ({ status }: ListRequest) => ({
      ok: true,
      records: status === 'open' && hasRecordEnded ? [] : [{ aired }],
    }),
    finalizeStale: async () => ({ ok: true, finalized: 0 }),
  });

  // Noted before the modules are reset, as the page that died would have done. The new page can
  // learn of the show only from what outlives its modules.
  if (hasPageDied) rememberShow({ shownAt, screensClosedAt: null });
  vi.resetModules();
  const state = (await import('@/stores/unifiedStore')).useUnifiedStore.getState;
  const notices = (await import('@/stores/notifications/notificationStore')).useNotificationStore.getState;
  const history = await import('@/stores/timelineHistory');
  notices().setPresentationLive(hasPageDied);
  await (await import('./initializeApp')).initializeApp();

  const addSlide = () =>
    state().timeline.insertSlide({ id: '', kind: 'slide', presetId: '', title: 'Notices' }, 0);
  return { timelineAPI, state, history, addSlide, toast: () => notices().toasts[0] };
}

// The two outcomes are told in different ways: "opened" leaves a recovery time in the metadata,
// while a restored backup leaves none and is acknowledged instead.
test.each([
  { openOutcome: 'opened', recoveryTimestamp: SAVED_AT, acknowledged: 0 },
  { openOutcome: 'restored-from-backup', recoveryTimestamp: undefined, acknowledged: 1 },
])(
  'after a crash, a service that was $openOutcome is spoken of once',
  async ({ openOutcome, recoveryTimestamp, acknowledged }) => {
    const { state, timelineAPI, history } = await startPage([saved('a G[b,c]', { openOutcome })], {
      crashed: true,
      checkpointExists: true,
    });

    expect(state().init).toMatchObject({
      status: 'ready',
      metadata: { loadedSlideCount: 2, recoveryTimestamp },
    });
    expect(timelineAPI.acknowledgeOpenOutcome).toHaveBeenCalledTimes(acknowledged);
    expect(timelineAPI.markCrashHandled).toHaveBeenCalledOnce();
    // Loading must not count as a step, or the first undo would take the service away again.
    expect(history.canUndoTimeline()).toBe(false);
  },
);

const minutesAgo = (minutes: number) => Date.now() - minutes * 60_000;

// The last column is the slide that the first "next" shows. Two minutes of silence are within
// SERVICE_QUIET_END_MS and fifty are beyond it, which rules out going back after a program crash
// but not after a dead page. A slide that was on the screens is shown again. The verse isn't in
// the timeline, so the service stands at b, and "next" gives c.
test.each<[string, { slideId: string; at: number }[], { crashed?: boolean; hasPageDied?: boolean }, string]>([
  ['the page crashed', [{ slideId: 'c', at: minutesAgo(50) }], { hasPageDied: true }, 'c'],
  ['the program crashed', [{ slideId: 'b', at: minutesAgo(2) }], { crashed: true }, 'b'],
  [
    'a verse from outside the service was on the screens',
    [
      { slideId: 'b', at: minutesAgo(2) },
      { slideId: 'verse', at: minutesAgo(1) },
    ],
    { crashed: true },
    'c',
  ],
  ['the service of the crash is long over', [{ slideId: 'c', at: minutesAgo(50) }], { crashed: true }, 'a'],
  ['the program was quit', [{ slideId: 'c', at: minutesAgo(2) }], {}, 'a'],
])('the first key goes on where the service stood when %s', async (_, aired, crash, shown) => {
  const { crashed = false, hasPageDied } = crash;
  const { state } = await startPage(
    [saved('a G(b,c) d')],
    { crashed, checkpointExists: true },
    { hasPageDied, aired },
  );
  const presented: (string | undefined)[] = [];
  // Imported after startPage, so that it is the same module the fresh stores use.
  const { setLivePresenter } = await import('@/stores/live/livePresenter');
  setLivePresenter({
    convertToLiveSlide: async (item) => (item.isGroupHeader ? null : item.originalSlide),
    presentationsSettled: async () => {},
    async presentSlide({ id }) {
      presented.push(id);
      return { status: 'presented' };
    },
  });

  await state().navigation.navigate('next');
  expect(presented).toEqual([shown]);
});

test('after a failed load, also in a show, nothing is saved; a restore keeps what was added, and cannot be undone away', async () => {
  const { state, timelineAPI, history, addSlide, toast } = await startPage(
    [{ success: false, error: 'bad row' }],
    { crashed: false, checkpointExists: true },
    { hasPageDied: true },
  );
  const addedId = addSlide();

  // Refused, because a save now would put this one slide in the place of the service that could
  // not be read.
  await expect(state().timeline.saveTempSlides()).rejects.toThrow(/before the saved service/);
  expect(timelineAPI.saveTimeline).not.toHaveBeenCalled();

  // The first action of the notice restores the checkpoint, which holds "old". The added slide
  // follows it, though it was inserted at the front, and the undo must leave both where they are.
  await toast()?.actions?.[0]?.onClick();
  history.undoTimeline();
  expect(state().timeline.timelineOrder).toEqual(['old', addedId]);
  expect(toast()?.description).toBe('Your service now has 2 slides. The slides you added are at the end.');
});

test('a save first tries the saved service again, and writes both', async () => {
  // The start gets the failure and the save gets "a", so the loaded service comes first and the
  // added slide after it.
  const { state, timelineAPI, addSlide } = await startPage([
    { success: false, error: 'busy', reason: 'database-unavailable' },
    saved('a'),
  ]);
  const addedId = addSlide();

  await state().timeline.saveTempSlides();
  expect(timelineAPI.saveTimeline).toHaveBeenCalledWith(
    expect.objectContaining({ timelineOrder: ['a', addedId] }),
  );
});

/**
 * Call this before startPage, so that the library is there when the app starts.
 */
function stubMediaLibrary(items: object[], updateMediaDisplaySettings = vi.fn()) {
  const ignored = () => {};

  vi.stubGlobal('mediaAPI', {
    listMedia: async () => items,
    updateMediaDisplaySettings,
    consumeLibraryResetNotice: ignored,
    onThumbnailReady: ignored,
    onMetaChanged: ignored,
    onMediaArrived: ignored,
    onNormalized: ignored,
    onProxyReady: ignored,
  });
}

test.each<[string, LoadTimelineReply]>([
  ['is empty', saved('')],
  ['fails to load', { success: false, error: 'bad row' }],
])('the media library is loaded also when the service %s', async (_what, load) => {
  stubMediaLibrary([{ id: 'sky' }]);
  const { state } = await startPage([load]);

  // Waited for, since the items may arrive after initializeApp has resolved.
  await vi.waitFor(() => expect(state().media.items).toEqual([{ id: 'sky' }]));
});

test("an older service's rotations and scalings move onto its media, and stay on a slide until they have", async () => {
  // Only the write for "locked" is refused, which is why its slide has to keep the old rotation.
  const update = vi.fn(async (id: string) => id !== 'locked');
  stubMediaLibrary(
    [{ id: 'sky' }, { id: 'set', rotation: 0 }, { id: 'locked' }, { id: 'dawn', origin: 'sample' }],
    update,
  );
  const old = (mediaId: string, rotation: number) =>
    ({ kind: 'media', mediaId, rotation, metadata: { rotation } }) as const;
  // Slides a and b share "sky": the first gives the rotation of 90, the second the fit, and both
  // go out in one call. "set" has a rotation already, and even 0 counts, so c drops its 90 without
  // a call. d keeps its rotation because the write is refused, and e because its sample media
  // isn't written to at all.
  const slides = {
    a: old('sky', 90),
    b: { ...old('sky', 180), fit: 'cover' },
    c: old('set', 90),
    d: old('locked', 90),
    e: old('dawn', 90),
  } as const;

  const { state, history } = await startPage([
    saved('', serializeTimeline(timelineOf('G[a,b] c d e', { slides }))),
  ]);
  const stillOld = () =>
    [...state().timeline.slides.values()].filter(
      (slide) => slide.rotation || slide.fit || slide.metadata?.rotation,
    );

  await vi.waitFor(() => expect(stillOld()).toMatchObject([{ id: 'd' }, { id: 'e' }]));
  // Compares the whole list of calls, and so also proves that "set" and "dawn" got none.
  expect(update.mock.calls).toEqual([
    ['sky', { rotation: 90, aspectBehavior: 'cover', source: 'legacy-promotion' }],
    ['locked', { rotation: 90, source: 'legacy-promotion' }],
  ]);
  expect(history.canUndoTimeline()).toBe(false);
});

test('a main process that does not answer ends the start in an error', async () => {
  // A load that throws ends the start in an error, unlike a reply without success, after which
  // slides can still be added and a restore is offered.
  const { state } = await startPage([new Error('no handler')]);
  expect(state().init).toMatchObject({ status: 'error', error: { message: 'no handler' } });
});
