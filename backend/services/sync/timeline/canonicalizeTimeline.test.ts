/*
 * Checks that a service yields one body and one hash however it was stored or ordered, that
 * withheld words are missing from that body, and which services and bodies are refused. The tests
 * write with canonicalizeTimeline and read back with parseCanonicalTimeline, partly through the
 * small helpers at the top. The round trip through the database is the one test with a setup:
 * paths, then the cipher, then the first use of the database.
 */
import { initLicensedTextCipher } from '@backend/db/licensedText/cipher';
import { testVault } from '@backend/db/licensedText/testing/testVault';
import { TimelineDatabase } from '@backend/db/timelineDb/TimelineDatabase';
import { tempFolder } from '@backend/testing/tempFolder';
import { setAppPaths } from '@backend/utils/appPaths';
import { omitLinkKeys } from '@shared/sync/timeline/canonicalTimeline';
import { parseCanonicalTimeline } from '@shared/sync/timeline/parseCanonicalTimeline';
import type { SlideV3 } from '@shared/timeline/slide';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import type { TimelineV3 } from '@shared/timeline/timeline';
import * as fc from 'fast-check';
import { describe, expect, it, onTestFinished } from 'vitest';
import { canonicalizeTimeline } from './canonicalizeTimeline';

/**
 * Slide a as it stands in the JSON, before the parser could fill anything in, so that a key left
 * out of the body shows as absent.
 */
function slideBody(fields: Partial<SlideV3>) {
  return JSON.parse(canonicalizeTimeline(timelineOf('a', { slides: { a: fields } })).body).slides.a;
}

function parsed(body: string): TimelineV3 {
  const result = parseCanonicalTimeline(body);
  if (!result.ok) throw new Error(result.reason);
  return result.timeline;
}

/** The service as the program finds it again after a launch. */
function throughDatabase(timeline: TimelineV3): TimelineV3 {
  // The load names no service, so it has to follow its save directly.
  TimelineDatabase.getInstance().saveTimeline(timeline);
  return TimelineDatabase.getInstance().loadTimeline();
}

describe('a service keeps its hash', () => {
  it('through the database, and through the cloud onto another computer', async () => {
    const folder = tempFolder();
    setAppPaths({ appRoot: folder, userData: folder, isPackaged: false });
    await initLicensedTextCipher(folder, testVault());
    // Registered before the database is first opened, so an early failure is cleaned up too; the
    // optional call covers the case that there is no instance yet.
    onTestFinished(() => TimelineDatabase.peekInstance()?.close());

    const text = fc.constantFrom('', 'words', 'Ämen "x"\n');
    // With no required keys, a field can be absent as well as empty, and both must survive the
    // trip.
    const fields = fc.record(
      {
        kind: fc.constantFrom('verse', 'passage', 'songLyrics', 'media', 'slide', 'plain-text' as const),
        title: text,
        subtitle: text,
        content: text,
        ref: fc.constantFrom('', ' ', 'John 3:16'),
        version: fc.constantFrom('', 'kjv', 'NIV'),
        translationSource: fc.constantFrom('local', 'online' as const),
        layout: text,
        variantSlot: fc.constantFrom('title', 'verse', 'default' as const),
        relPath: fc.constantFrom('media-library\\a\\b.png', 'c.png'),
        loopVideo: fc.boolean(),
        textOmitted: fc.boolean(),
        payload: text.map((words): SlideV3['payload'] => ({
          type: 'verse',
          layout: 'verse',
          fields: [
            { role: 'verse', text: words },
            { role: 'verse-address', text: words },
          ],
          fumsToken: 'token',
        })),
        metadata: fc.record(
          {
            scriptureFetchedAt: fc.constant('2026-09-06T00:00:00Z'),
            lyricLines: fc.array(text),
            artist: text,
            keepOnThisComputer: fc.boolean(),
            sourceDeckId: text,
          },
          { requiredKeys: [] },
        ),
      },
      { requiredKeys: [] },
    );

    await fc.assert(
      fc.property(fields, fields, fields, text, (a, b, c, customTitle) => {
        const edited = timelineOf('a G[b,c]', {
          slides: { a, b, c },
          groups: { G: { customTitle, songMetadata: {}, loopSettings: { enabled: false, durationMs: 5 } } },
        });
        // The first body is taken after one trip through the database, so the comparison starts
        // from what a launch would load and not from the raw generated values.
        const sent = canonicalizeTimeline(throughDatabase(edited));

        // The hash is made from the body alone, so equal bodies give equal hashes, and a failure
        // shows the text that differs.
        expect(canonicalizeTimeline(throughDatabase(parsed(sent.body))).body).toBe(sent.body);
      }),
    );
  });

  it('whatever order its parts were added in, and however its groups are opened', () => {
    const service = timelineOf('a G[b,c]');
    const other = timelineOf('a G(b,c)');
    // Only the insertion order of the map changes. The bodies compared below are strings, so a
    // writer that followed that order would fail.
    const reversed = { ...other, slides: new Map([...other.slides].reverse()) };

    expect(canonicalizeTimeline(reversed)).toEqual(canonicalizeTimeline(service));
  });

  it('for an earlier version, apart from its ties to library decks', () => {
    const plain = timelineOf('a G[b]', { slides: { b: { metadata: { artist: 'x' } } } });
    // Slide a has no metadata besides its tie, so removing the tie must not leave even an empty
    // object that would alter the hash.
    const tied = timelineOf('a G[b]', {
      slides: { a: { metadata: { sourceDeckId: 'd' } }, b: { metadata: { artist: 'x', sectionId: 's' } } },
      groups: { G: { sourceDeckId: 'd' } },
    });
    const { contentHash } = canonicalizeTimeline(plain);

    // Shows that the ties do count towards the hash; without this, the next check would also pass
    // if they were never written.
    expect(canonicalizeTimeline(tied).contentHash).not.toBe(contentHash);
    expect(canonicalizeTimeline(omitLinkKeys(tied)).contentHash).toBe(contentHash);
  });
});

describe('the text of a licensed translation stays here', () => {
  // The words stand in three places: content, the verse field of the payload, and lyricLines.
  const verse: Partial<SlideV3> = {
    kind: 'verse',
    ref: 'John 3:16',
    content: 'For God so loved',
    payload: {
      type: 'verse',
      layout: 'verse',
      fields: [
        { role: 'verse', text: 'For God so loved' },
        { role: 'verse-address', text: 'John 3:16' },
      ],
    },
    metadata: { lyricLines: ['For God so loved'] },
  };

  it.each<[string, Partial<SlideV3>]>([
    ['a licensed version', { ...verse, version: 'NIV' }],
    ['an unknown version', { ...verse, version: undefined }],
    ['a slide that only has a reference', { ...verse, kind: 'slide', version: 'BBE' }],
    ['text that the church imported', { ...verse, version: 'KJV', metadata: { keepOnThisComputer: true } }],
  ])('%s', (_case, fields) => {
    const sent = slideBody(fields);

    // Searches the whole slide, because toMatchObject ignores extra keys and would not notice
    // words left in one of them.
    expect(JSON.stringify(sent)).not.toContain('For God');
    expect(sent).toMatchObject({
      ref: 'John 3:16',
      textOmitted: true,
      payload: {
        fields: [
          { role: 'verse', textOmitted: true },
          { role: 'verse-address', text: 'John 3:16' },
        ],
      },
    });
  });

  // Spaces and lower case must not hide a free version, and a ref of one space must not hold
  // lyrics back.
  it.each<[string, Partial<SlideV3>]>([
    ['a free version', { ...verse, version: ' bsb ' }],
    ['lyrics', { ...verse, kind: 'songLyrics', ref: ' ' }],
  ])('%s travels whole', (_case, fields) => {
    // The marker is set on purpose: a slide that travels with its words must lose it.
    expect(slideBody({ ...fields, textOmitted: true })).toMatchObject({ content: 'For God so loved' });
    expect(slideBody({ ...fields, textOmitted: true })).not.toHaveProperty('textOmitted');
  });
});

// Filled content wins over the older keys, but empty content does not: '' with the lines One and
// Two gives 'One\nTwo'.
it.each<[object, string | undefined]>([
  [{ kind: 'verse', ref: 'John 3:16', text: 'For God so loved' }, 'For God so loved'],
  [{ kind: 'songLyrics', lyrics: 'Amazing grace', lyricLines: ['Amazing grace'] }, 'Amazing grace'],
  [{ kind: 'songLyrics', content: '', lyricLines: ['One', 'Two'] }, 'One\nTwo'],
  [{ kind: 'slide', content: 'Edited', text: 'Old', lyrics: 'Older' }, 'Edited'],
  [{ kind: 'verse', ref: 'John 3:16', textOmitted: true }, undefined],
])('takes the words of %o from wherever an older version kept them', (fields, content) => {
  const body = { schemaVersion: 1, timelineOrder: ['a'], slides: { a: { presetId: 'p', ...fields } } };
  const {
    text: _text,
    lyrics: _lyrics,
    lyricLines: _lines,
    ...rest
  } = body.slides.a as Record<string, unknown>;

  // The id comes from the key in slides. toEqual treats an undefined property as absent, so the
  // last row passes without any content.
  expect(parsed(JSON.stringify(body)).slides.get('a')).toEqual({ ...rest, id: 'a', content });
});

// The first service loses its slides while its order still names them. The second is broken by its
// sketch: G is entry 0, and the repeated a is its child 1.
it.each([
  ['a b', (service: TimelineV3) => ({ ...service, slides: new Map() }), 'references missing item "a"'],
  [
    'G[a,a]',
    (service: TimelineV3) => service,
    'slide "a" is reachable twice at "timelineOrder[0].childIds[1]"',
  ],
])('refuses to send a broken service (%s)', (sketch, breakIt, message) => {
  expect(() => canonicalizeTimeline(breakIt(timelineOf(sketch)))).toThrow(message);
});

// The version is judged before the shape, so 2 with an unusable order is still newer-version,
// while 1.5 is no version at all. The last two bodies name a slide that they do not hold.
it.each([
  ['{', 'malformed-json'],
  ['[]', 'invalid-shape'],
  ['{"schemaVersion":2,"timelineOrder":7}', 'newer-version'],
  ['{"schemaVersion":1.5,"timelineOrder":[]}', 'invalid-shape'],
  ['{"schemaVersion":1,"timelineOrder":["a"]}', 'invalid-shape'],
  ['{"schemaVersion":1,"timelineOrder":["G"],"groups":{"G":{"childIds":["a"]}}}', 'invalid-shape'],
])('refuses to read %s', (body, reason) => {
  expect(parseCanonicalTimeline(body)).toEqual({ ok: false, reason });
});
