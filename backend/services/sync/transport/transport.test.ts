/*
 * Checks how failed HTTP answers are sorted into sync errors, and how the transport treats empty,
 * oversized, unchanged, misshapen and conflicting cases. A fake api gives one fixed answer to
 * every request, so each test picks the answer and then looks at the result or at what was asked.
 */
import type { HttpFailure, HttpResult } from '@backend/services/cloud/httpResult';
import type { TimelinePushRequest } from '@cloud/sync/timeline';
import { expect, it, vi } from 'vitest';
import { createSyncTransport } from './SyncTransport';
import { mapFailure } from './syncError';

/**
 * Without a status this is a timeout. With one it is an HTTP error that carries a retry delay of
 * 7000 ms whatever the status, which lets the tests see where that delay is passed on.
 */
function failure(status: number | undefined, detail?: unknown): HttpFailure {
  const error =
    status === undefined
      ? ({ kind: 'timeout', message: 'HTTP' } as const)
      : ({ kind: 'http', message: 'HTTP', status, retryAfterMs: 7000, detail } as const);
  return { ok: false, status, retryable: false, error };
}

/**
 * One mock serves all three verbs, so a single check on `request` covers every way of asking.
 */
function transportAnswering(answer: HttpResult) {
  const request = vi.fn(async () => answer);
  return { request, transport: createSyncTransport({ get: request, post: request, del: request }) };
}

// For a 403 the code decides: two codes have kinds of their own, while any other code, or a detail
// that is no object, ends as `denied`.
it.each([
  [401, undefined, 'auth'],
  [403, { code: 'CLOUD_LIBRARY_PAUSED' }, 'paused'],
  [403, { code: 'ROLE_FORBIDDEN' }, 'forbidden'],
  [403, { code: 'SEAT_CLAIM_STALE' }, 'denied'],
  [403, 'no code', 'denied'],
  [429, undefined, 'rate_limited'],
  [503, undefined, 'server_error'],
  [404, { code: 'TIMELINE_NOT_FOUND' }, 'protocol'],
  [undefined, undefined, 'network'],
])('tells %s %o apart as %s', (status, detail, kind) => {
  expect(mapFailure(failure(status, detail)).kind).toBe(kind);
});

it('passes on what the server said, but no malformed part of it', () => {
  const fields = ['items.0.title', 'items.3.body'];
  expect(mapFailure(failure(422, { code: 'BODY_INVALID', fields }))).toMatchObject({
    code: 'BODY_INVALID',
    fields,
  });
  // One wrong entry costs the whole list: `['a', 7]` leaves no `fields`, not `['a']`. The retry
  // delay is absent here too, though the failure carried 7000.
  expect(mapFailure(failure(422, { code: 7, fields: ['a', 7] }))).toEqual({
    kind: 'protocol',
    status: 422,
    retryable: false,
    message: 'HTTP',
  });
  expect(mapFailure(failure(429)).retryAfterMs).toBe(7000);
});

it('asks for nothing when there is nothing to ask, and refuses a batch the server would refuse', async () => {
  const { request, transport } = transportAnswering(failure(500));
  // One more than the limit of 50. The batch is refused by a rejected promise, not by a failure
  // result.
  const ids = Array.from({ length: 51 }, (_, index) => `i${index}`);

  expect(await transport.pullLibraryItems({ teamId: 't', ids: [] })).toMatchObject({ ok: true });
  await expect(transport.pullLibraryItems({ teamId: 't', ids })).rejects.toThrow(
    'batch size 51 exceeds max 50',
  );
  expect(request).not.toHaveBeenCalled();
});

it('takes an unchanged manifest as a success, and an answer of another shape as unreadable', async () => {
  const params = { seatId: 'a/b', teamId: 't', etag: '"9"' };
  // The HTTP layer counts a 304 as a failure, so the manifest call has to turn it into a success
  // itself.
  const unchanged = transportAnswering(failure(304));
  expect(await unchanged.transport.fetchTimelineManifest(params)).toEqual({ ok: true, notModified: true });
  expect(unchanged.request).toHaveBeenCalledWith('/api/sync/a%2Fb/manifest?teamId=t', {
    headers: { 'If-None-Match': '"9"' },
  });

  const odd = transportAnswering({
    ok: true,
    status: 200,
    data: { seatRevision: 'x' },
    headers: new Headers(),
  });
  expect(await odd.transport.fetchTimelineManifest(params)).toMatchObject({
    ok: false,
    error: { kind: 'invalid_response' },
  });
});

const aPush: TimelinePushRequest = {
  teamId: 't',
  connectionId: 'c',
  timelineId: 't',
  baseRevision: 1,
  pushId: 'p',
  contentHash: 'y',
  serviceDate: '2026-09-06',
  title: 'September 6, 2026',
  itemCount: 0,
  slideCount: 0,
  hasOmittedScripture: false,
  makeCurrent: true,
  body: '{}',
};

it('takes only a whole revision conflict for one', async () => {
  const request = { seatId: 's', request: aPush };
  const conflict = {
    code: 'REVISION_CONFLICT',
    current: { timelineId: 't', revision: 2, contentHash: 'x' },
    seatRevision: 5,
  };

  const push = (detail: unknown) => transportAnswering(failure(409, detail)).transport.pushTimeline(request);
  expect(await push(conflict)).toEqual({ ok: false, conflict });
  // The revision is a string here, which breaks the schema, so the same 409 comes back as a plain
  // protocol error.
  expect(await push({ ...conflict, seatRevision: '5' })).toMatchObject({ error: { kind: 'protocol' } });
});
