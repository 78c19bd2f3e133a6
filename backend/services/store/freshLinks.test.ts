/*
 * Checks when `freshLinks` keeps a link, asks for a new one or gives up. Each case takes a
 * delivery with a set lifetime, moves the clock forward and asks for one link, with `askAgain`
 * playing the store's answer.
 */
import { type StoreDownloadRecord, storeDownloadSchema } from '@cloud/store';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { freshLinks } from './freshLinks';
import type { StoreDoorAnswer } from './storeDoor';

const MINUTE_MS = 60_000;
const HASH = 'a'.repeat(64);

// Only `Date` is faked, so promises and real timers run on as usual.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }));
afterEach(() => vi.useRealTimers());

function delivery(link: string, lifeMs: number, packageSha256 = HASH) {
  const record: StoreDownloadRecord = storeDownloadSchema.parse({
    ...{ id: 'x', name: 'X', version: 1, contentType: 'song', presetUrl: 'https://store.example/x' },
    expiresAt: new Date(Date.now() + lifeMs).toISOString(),
    assets: {
      media: { hills: { kind: 'image', packageUrl: `https://store.example/${link}`, packageSha256 } },
    },
  });
  return { ok: true, record, receivedAt: Date.now() } as const;
}

const failing = (failure: 'network' | 'forbidden') => async (): Promise<StoreDoorAnswer> => ({
  ok: false,
  failure,
});

// The numbers are the link's age and its lifetime in minutes. At 14.5 of 15 half a minute is left,
// under the margin of one, so the store is asked. At 13.5 of 60 the expiry is far off and only the
// age since receipt can cause the renewal. At 15.5 the old link is dead, so even a network failure
// ends it.
test.each([
  ['is kept while it is young', 0, 15, async () => delivery('new', 15 * MINUTE_MS), 'old', null],
  ['is renewed in its last minute', 14.5, 15, async () => delivery('new', 15 * MINUTE_MS), 'new', null],
  [
    'is renewed by its age when the clock is slow',
    13.5,
    60,
    async () => delivery('new', 15 * MINUTE_MS),
    'new',
    null,
  ],
  ['goes on while the store is silent', 14.5, 15, failing('network'), 'old', null],
  ['ends with the store still silent', 15.5, 15, failing('network'), undefined, 'network'],
  ['ends with a refusal', 14.5, 15, failing('forbidden'), undefined, 'forbidden'],
  [
    'is no link to another package',
    14.5,
    15,
    async () => delivery('new', 1, 'b'.repeat(64)),
    undefined,
    null,
  ],
] as const)('a link %s', async (_what, ageMinutes, lifeMinutes, askAgain, link, doorFailure) => {
  const links = freshLinks(delivery('old', lifeMinutes * MINUTE_MS), askAgain);
  vi.setSystemTime(Date.now() + ageMinutes * MINUTE_MS);

  const asset = await links.linkFor('hills');
  // A null asset gives undefined here, which is what the cases without a link expect.
  expect(asset?.packageUrl.split('/').at(-1)).toBe(link);
  expect(links.getDoorFailure()).toBe(doorFailure);
});
