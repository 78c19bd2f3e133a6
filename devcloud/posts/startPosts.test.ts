/*
 * Drives the post routes over HTTP, against a test cloud whose clock stands still until a test
 * moves it. Each test gets a cloud of its own from startChurch, with helpers that ask, upload a
 * picture and share one draft. Posts come due only when somebody looks, so a test moves the clock
 * first and asks afterwards. Many steps depend on the exact revision that the steps before have
 * left.
 */
import { expect, it } from 'vitest';
import { CHURCHES } from '../churches';
import { startTestCloud } from '../testing/startTestCloud';

const { teamId, name } = CHURCHES.grace;
const MINUTE_MS = 60_000;
/**
 * The first two bytes are what setPicture looks for. It takes the size from the form, so no real
 * image is needed.
 */
const JPEG = new Uint8Array([0xff, 0xd8, 0xff]);

const later = (now: number, minutes: number) => new Date(now + minutes * MINUTE_MS).toISOString();

async function startChurch() {
  // A Sunday, at noon in Chicago. The cloud reads the time through this object, so it sees every
  // later move.
  const clock = { now: Date.parse('2027-01-03T18:00:00Z') };
  const { cloud, line, signIn } = await startTestCloud({ now: () => clock.now });

  async function ask(method: string, path: string, body?: object, person: 'owner' | 'operator' = 'owner') {
    // A form goes out as it is, so that fetch can write its multipart header; other bodies become
    // JSON text.
    const response = await fetch(`${line.address}/api/teams/${teamId}${path}`, {
      method,
      headers: { Authorization: `Bearer ${signIn(person)}` },
      body: body instanceof FormData ? body : body && JSON.stringify(body),
    });
    const json = JSON.parse(await response.text());
    // A refusal gives its detail, so tests can compare the code directly.
    return response.ok ? json : json.detail;
  }

  const draft = {
    id: 'service-2027-01-03-post-1',
    type: 'quote',
    serviceId: 'service-2027-01-03',
    caption: 'See you',
    pictureText: 'Hope holds',
    altText: 'Hope holds',
    sourceNote: null,
    dueAt: later(clock.now, 60),
    flags: { checkAWord: false, checkVerse: true, guestSpeaker: false },
    design: null,
  };
  const post = `/sunday-posts/${draft.id}`;

  function upload(baseRev: number) {
    const form = new FormData();
    form.set('picture', new Blob([JPEG]));
    for (const [field, value] of Object.entries({ width: 1080, height: 1350, baseRev }))
      form.set(field, String(value));
    return ask('PUT', `${post}/picture`, form);
  }
  return { cloud, clock, ask, draft, post, upload };
}

it('takes a post from its draft to the church’s accounts, one revision after the other', async () => {
  const { cloud, clock, ask, draft, post, upload } = await startChurch();
  cloud.services.posts.connectAccounts(teamId, name);
  cloud.services.posts.churchOf(teamId).settings.turnOn('America/Chicago');

  expect(await ask('POST', '/sunday-posts', draft)).toMatchObject({
    created: true,
    post: { status: 'needs_check', rev: 1 },
  });
  // The same id again: the first caption stays.
  expect(await ask('POST', '/sunday-posts', { ...draft, caption: 'Another' })).toMatchObject({
    created: false,
    post: { caption: 'See you' },
  });

  const approval = { status: 'scheduled', baseRev: 1 };
  expect(await ask('PUT', post, approval)).toMatchObject({ code: 'CHECK_A_WORD' });
  const flags = { checkVerse: false };
  // The flag is cleared in the same request, so the next check, for the picture, is the one that
  // refuses. Neither refusal saves anything, which is why the upload below can still start from
  // revision 1.
  expect(await ask('PUT', post, { ...approval, flags })).toMatchObject({ code: 'PICTURE_REQUIRED' });

  const { pictureUrl, rev } = await upload(1);
  expect(new Uint8Array(await (await fetch(pictureUrl)).arrayBuffer())).toEqual(JPEG);
  // The first upload made revision 2, so both this upload and the approval after it come too late
  // with 1.
  expect(await upload(1)).toEqual({ code: 'STALE_POST', currentRev: rev });
  expect(await ask('PUT', post, { ...approval, flags })).toEqual({ code: 'STALE_POST', currentRev: rev });
  expect(await ask('PUT', post, { ...approval, flags, baseRev: rev })).toMatchObject({ status: 'scheduled' });

  // One minute past the due time, and so past the publishing time as well: a single look takes the
  // post through 'publishing' to 'posted', from revision 3 to 5.
  clock.now += 61 * MINUTE_MS;
  expect(await ask('GET', post)).toMatchObject({
    status: 'posted',
    publish: { targets: [{ platform: 'facebook', status: 'posted' }, { platform: 'instagram' }] },
  });
  // Revision 4 is already old here, but the lock is checked first and gives the answer.
  expect(await ask('PUT', post, { caption: 'Too late', baseRev: 4 })).toMatchObject({ code: 'POST_LOCKED' });
});

it('sends again only to the account that refused', async () => {
  const { cloud, clock, ask } = await startChurch();
  const { posts } = cloud.services;
  posts.addSampleWeek(teamId, name, 'America/Chicago');
  const church = posts.churchOf(teamId);
  // Leaves out the week that was posted. The first one found is the quote, due tomorrow at noon,
  // which has no flag to clear and can be approved at once.
  const { posts: waiting } = await ask('GET', `/sunday-posts?dueFrom=${later(clock.now, 0)}`);
  const { id, rev } = waiting[0];

  church.refusals.set('instagram', 'instagram_daily_limit');
  // Makes the post due at this moment, so the minute added next is enough to see it through
  // publishing.
  await ask('PUT', `/sunday-posts/${id}`, { status: 'scheduled', postNow: true, baseRev: rev });
  clock.now += MINUTE_MS;
  const failed = await ask('GET', `/sunday-posts/${id}`);
  expect(failed).toMatchObject({ status: 'failed', publish: { reason: 'instagram_daily_limit' } });

  church.refusals.clear();
  // The revision comes from the failed post, since publishing has raised it beyond the one that
  // approval left.
  await ask('PUT', `/sunday-posts/${id}`, { status: 'scheduled', postNow: true, baseRev: failed.rev });
  clock.now += MINUTE_MS;
  const { status, publish } = await ask('GET', `/sunday-posts/${id}`);
  // Facebook's target is kept from the first sending and Instagram's is new. Sending to both again
  // would have made three.
  expect([status, publish.targets.length]).toEqual(['posted', 2]);
});

it('holds back what is due while posts are paused, until it has a new time', async () => {
  const { cloud, clock, ask, post, draft, upload } = await startChurch();
  cloud.services.posts.churchOf(teamId).settings.turnOn('America/Chicago');
  // Without the flag, the post needs only its picture before approval. Creating it gives revision
  // 1 and the upload 2.
  await ask('POST', '/sunday-posts', { ...draft, flags: { ...draft.flags, checkVerse: false } });
  await upload(1);
  await ask('PUT', post, { status: 'scheduled', baseRev: 2 });
  await ask('PUT', '/sunday-posts/paused', { paused: true });

  clock.now += 61 * MINUTE_MS;
  const held = await ask('GET', post);
  expect(held).toMatchObject({ status: 'draft', held: { reason: 'paused' } });
  // Holding the post back has saved it, so the revision has to be read from the answer.
  const change = { status: 'scheduled', baseRev: held.rev };
  // The old due time is a minute past by now. The refusal saves nothing, so the next request can
  // use the same revision.
  expect(await ask('PUT', post, change)).toMatchObject({ code: 'DUE_TIME_PASSED' });
  expect(await ask('PUT', post, { ...change, dueAt: later(clock.now, 60) })).toMatchObject({
    status: 'scheduled',
    held: null,
  });
});

it('lets only those who manage the church change its settings, and names a bad option', async () => {
  const { ask } = await startChurch();
  const change = { promptVersion: '1', appVersion: '1', platform: 'desktop', enabled: true };
  const agreed = { ...change, termsAgreed: true, speakerConfirmed: true };

  expect(await ask('PUT', '/sunday-posts/settings', agreed, 'operator')).toMatchObject({
    code: 'ROLE_FORBIDDEN',
  });
  // Nothing was agreed to before, so the prompt version alone is not enough.
  expect(await ask('PUT', '/sunday-posts/settings', change)).toMatchObject({ code: 'TERMS_REQUIRED' });
  // The agreement passes now, but neither the request nor the settings have a time zone.
  expect(await ask('PUT', '/sunday-posts/settings', agreed)).toMatchObject({ code: 'TIME_ZONE_REQUIRED' });
  expect(await ask('PUT', '/sunday-posts/settings', { ...agreed, timeZone: 'Mars/Hill' })).toMatchObject({
    code: 'INVALID_TIME_ZONE',
  });

  // The answer names the way to the bad entry, down to its place in the list.
  const hashtags = { enabled: true, own: ['not a tag'] };
  expect(await ask('PUT', '/sunday-posts/options', { more: { hashtags } })).toEqual({
    code: 'INVALID_OPTIONS',
    field: 'more.hashtags.own.0',
  });
});
