/*
 * Checks how stored and received records are read when parts of them are missing or malformed. The
 * parsers answer differently: an unreadable design gives null, options fall back to defaults, and
 * posts and settings throw MALFORMED_REPLY. Two valid fixtures, a design and a post, are spread
 * with one set of changes per case, so that the changes alone explain the result. The last tests
 * follow post ids from places in a run and back, and pin the area for words on a story.
 */
import { describe, expect, it, test } from 'vitest';
import { safeAreaFor } from '../picture/postPicture';
import { parsePostDesign } from './postDesign';
import {
  churchPostId,
  churchStoryPostId,
  isStoryPost,
  runPostIdOf,
  runSlotOf,
  serviceIdOfDay,
} from './postIds';
import { DEFAULT_SUNDAY_POSTS_OPTIONS, parseSundayPostsOptions } from './postOptions';
import { parseSundayPostsSettings } from './postSettings';
import { parseSundayPost } from './sundayPost';

const design = {
  v: 1,
  size: 'square',
  look: 'classic',
  backgroundId: null,
  position: 'middle',
  textScale: 0,
  logo: true,
  logoCorner: 'top-right',
  churchNameLine: false,
  reference: 'Grace Chapel',
};

/**
 * Leaves out the fields that the parser can fill in, such as `publish` and `held`. The type
 * matters: a song may keep `titleBold` but no points.
 */
const post = {
  id: 'service-2026-03-01-post-1',
  type: 'song',
  status: 'draft',
  dueAt: '2026-03-02T12:00:00.000Z',
  flags: { checkAWord: false, guestSpeaker: false },
  caption: '',
  pictureText: '',
  altText: '',
  rev: 3,
  createdAt: '',
  updatedAt: '',
};

describe('a design', () => {
  // Null is a valid background, but a missing one is not: the schema lets the field be null, not
  // absent.
  it.each([
    ['another version', { v: 2 }],
    ['an empty background', { backgroundId: '' }],
    ['no background at all', { backgroundId: undefined }],
    ['no reference', { reference: undefined }],
  ])('with %s is unreadable', (_case, changes) =>
    expect(parsePostDesign({ ...design, ...changes })).toBeNull(),
  );

  // Each pair holds the changes, then the fields expected on top of the fixture. Changed fields
  // that are not in the second object must be gone. Four points are one too many and cost the
  // whole list, which is not cut to three.
  it.each<[object, object]>([
    [{ size: 'story' }, { logoCorner: 'bottom-right' }],
    [{ wordsColour: 'auto', wordsSide: 'center', spotAuto: 'yes', font: 'Comic Sans' }, {}],
    [{ lift: 'strong' }, { lift: 'custom', liftAmount: 60 }],
    [
      { lift: 'custom', liftAmount: 37 },
      { lift: 'custom', liftAmount: 35 },
    ],
    [
      { lift: 'custom', liftAmount: 140 },
      { lift: 'custom', liftAmount: 100 },
    ],
    [{ lift: 'custom' }, { lift: 'custom', liftAmount: 50 }],
    [{ lift: 'auto', liftAmount: 5 }, {}],
    [{ titleBold: '*Grace*', points: ['a', 'b', 'c', 'd'] }, {}],
    [
      { titleBold: ' Grace ', points: [' a '] },
      { titleBold: 'Grace', points: ['a'] },
    ],
  ])('with %j keeps what it can', (changes, kept) => {
    // A changed size is valid and stays as given, so it is carried over to the expected design
    // here and not repeated in the table.
    const size = 'size' in changes ? { size: changes.size } : {};
    expect(parsePostDesign({ ...design, ...changes })).toEqual({ ...design, ...size, ...kept });
  });
});

test('options are whole, whatever was stored', () => {
  for (const value of [null, [], 7])
    expect(parseSundayPostsOptions(value)).toEqual(DEFAULT_SUNDAY_POSTS_OPTIONS);

  // Apart from the writing style, each entry is flawed in some way: `logo` is no record, 8 is
  // above the weekly limit, and "yes" is no boolean, so the reminders key is left out.
  const stored = {
    writingStyle: 'short',
    logo: true,
    postsPerWeek: 8,
    emailReminders: 'yes',
    services: [
      { day: 'wed', part: 'evening' },
      { day: 'wed', part: 'evening' },
      { day: 'may', part: 'evening' },
    ],
    more: {
      hashtags: { own: ['##Grace', 'grace', 'two words', 'ação_1'] },
      schedule: { days: ['fri', 'mon', 'xyz'], time: '09:30' },
      lift: 'strong',
    },
  };
  expect(parseSundayPostsOptions(stored)).toEqual({
    ...DEFAULT_SUNDAY_POSTS_OPTIONS,
    writingStyle: 'short',
    services: [{ day: 'wed', part: 'evening' }],
    more: {
      ...DEFAULT_SUNDAY_POSTS_OPTIONS.more,
      hashtags: { enabled: true, own: ['Grace', 'ação_1'] },
      schedule: { days: ['mon', 'fri'], time: '09:30' },
      lift: 'custom',
      liftAmount: 60,
    },
  });
});

describe('a post', () => {
  it('is read with what is missing left empty, and its design fitted to its type', () => {
    const read = parseSundayPost({ ...post, design: { ...design, titleBold: 'Grace', points: ['a'] } });
    expect(read).toMatchObject({ pictureUrl: null, publish: null, held: null, flags: { checkVerse: false } });
    expect(read.design).toEqual({ ...design, titleBold: 'Grace' });
    // A design of another version costs only the design, and the post is still read.
    expect(parseSundayPost({ ...post, type: 'recap', design: { v: 9 } }).design).toBeNull();
  });

  // `checkVerse` may be missing, and is then false, but a value of the wrong type is not forgiven.
  it.each([
    { status: 'held' },
    { type: 'poem' },
    { rev: '3' },
    { flags: { ...post.flags, checkVerse: 'no' } },
  ])('with %j is refused whole', (changes) =>
    expect(() => parseSundayPost({ ...post, ...changes })).toThrow('MALFORMED_REPLY'),
  );
});

test('settings tell a field that was not sent from an empty one, and take an unreadable consent for none', () => {
  const settings = { enabled: true, speakerConfirmed: true, pastServices: { allowed: 'yes' } };

  expect(parseSundayPostsSettings(settings)).toMatchObject({ pastServices: null, timeZone: null });
  // `pausedAt` has no default, so its key stays absent when it was not sent, while `timeZone`
  // becomes null.
  expect(parseSundayPostsSettings(settings)).not.toHaveProperty('pausedAt');
  expect(parseSundayPostsSettings({ ...settings, pausedAt: null })).toHaveProperty('pausedAt', null);
  expect(() => parseSundayPostsSettings({ enabled: true })).toThrow('MALFORMED_REPLY');
});

test('the ids of a run skip the posts that a remake keeps, and lead back to their places', () => {
  const serviceId = serviceIdOfDay('2026-03-01');
  // Kept posts do not count towards `feedCount`. With slot 1 kept, the two feed posts take slots 2
  // and 3, and place 3 is the first story.
  const run = { serviceId, feedCount: 2, keptIds: [churchPostId(serviceId, 1)] };
  const ids = [1, 2, 3].map((place) => runPostIdOf(run, place));

  expect(ids).toEqual([
    churchPostId(serviceId, 2),
    churchPostId(serviceId, 3),
    churchStoryPostId(serviceId, 1),
  ]);
  // These are places in the run, not the numbers in the ids: the post of slot 2 has place 1.
  expect(ids.map((id) => runSlotOf(run, id ?? ''))).toEqual([1, 2, 3]);
  expect(ids.map((id) => isStoryPost({ id: id ?? '' }))).toEqual([false, false, true]);
});

test('words keep clear of what a phone covers', () => {
  expect(safeAreaFor('story')).toEqual({ x: 65, y: 269, width: 950, height: 1305 });
});
