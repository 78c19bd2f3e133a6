/*
 * Runs the reading and the listing of past timelines against answers made in memory, with no
 * transport and no database. One timeline is brought into canonical form when the module loads,
 * and its body and hash go into one stored record. The cases spread changes over that record or
 * replace the answer by an error, so each differs from a readable service only in what it names.
 */
import type { PulledTimeline } from '@cloud/sync/timeline';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, it, test, vi } from 'vitest';
import { canonicalizeTimeline } from '../sync/timeline/canonicalizeTimeline';
import type { SyncError } from '../sync/transport/syncError';
import { listPastLibraryTimelines, readPastTimeline } from './pastTimelines';

/**
 * Body and hash come from the same call and therefore agree. The case with a changed body keeps
 * this hash.
 */
const { body, contentHash } = canonicalizeTimeline(timelineOf('G[a,b] c'));

/**
 * The counts follow the timeline above: the group G and the single c are 2 items, and a, b and c
 * are 3 slides.
 */
const stored: PulledTimeline = {
  timelineId: 'sunday',
  schemaVersion: 1,
  revision: 1,
  contentHash,
  serviceDate: '2026-03-01',
  title: 'Sunday',
  itemCount: 2,
  slideCount: 3,
  byteSize: body.length,
  hasOmittedScripture: false,
  createdAt: null,
  updatedAt: null,
  deletedAt: null,
  body,
};

type Answer = { ok: true; data: PulledTimeline } | { ok: false; error: SyncError };

/**
 * The stub gives its answer whatever it is asked for. The id asked for is always 'sunday', which
 * is how a record named 'other' can come back.
 */
const read = (answer: Answer, scope = { teamId: 'grace', seatId: 'main' }) =>
  readPastTimeline({ getScope: () => scope, pullTimeline: async () => answer }, 'sunday');

it('gives a service of the cloud whole', async () => {
  const past = await read({ ok: true, data: stored });
  expect(past).toMatchObject({
    ok: true,
    timeline: {
      timelineOrder: ['G', 'c'],
      groups: [['G', {}]],
      slides: [
        ['a', {}],
        ['b', {}],
        ['c', {}],
      ],
      checklist: [],
    },
  });
});

// The replaced letter keeps the length of the body, so `byteSize` still fits and only the content
// differs.
it.each<[string, Partial<PulledTimeline>, string]>([
  ['another timeline', { timelineId: 'other' }, 'unreadable'],
  ['a deleted one', { deletedAt: '2026-03-02' }, 'not_found'],
  ['a changed body', { body: body.replace('"a"', '"x"') }, 'unreadable'],
])('gives nothing of %s', async (_case, changes, code) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(await read({ ok: true, data: { ...stored, ...changes } })).toEqual({ ok: false, code });
});

// The two `protocol` rows differ in their status alone: 404 means that the service is gone, 400
// that it cannot be used.
it.each<[Partial<SyncError>, string]>([
  [{ kind: 'denied' }, 'not_allowed'],
  [{ kind: 'rate_limited' }, 'offline'],
  [{ kind: 'protocol', status: 404 }, 'not_found'],
  [{ kind: 'protocol', status: 400 }, 'unreadable'],
  [{ kind: 'invalid_response' }, 'unreadable'],
])('turns the failure %j into %s', async (error, code) => {
  const whole: SyncError = { kind: 'network', retryable: false, message: '', ...error };
  expect(await read({ ok: false, error: whole })).toEqual({ ok: false, code });
});

// The answer waiting here is a good one, so 'not_allowed' can only come from the look at the seat
// before the request.
test('without a seat nothing is asked', async () => {
  expect(await read({ ok: true, data: stored }, { teamId: 'grace', seatId: '' })).toEqual({
    ok: false,
    code: 'not_allowed',
  });
});

// '2026-1-5' lacks its zeros and the third entry is deleted, so one of three is left. `toEqual`
// would also fail on a title that slipped through.
test('the list holds no titles, and no entry without a proper date', () => {
  const entries = [stored, { ...stored, serviceDate: '2026-1-5' }, { ...stored, deletedAt: '2026-03-02' }];
  expect(listPastLibraryTimelines({ listLive: () => entries })).toEqual([
    { timelineId: 'sunday', serviceDate: '2026-03-01', itemCount: 2, slideCount: 3 },
  ]);
  // A list that is not open has to differ from an empty one.
  expect(() => listPastLibraryTimelines(undefined)).toThrow();
});
