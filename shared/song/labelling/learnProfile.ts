/*
 * Counts how the labels in a library differ from the detector's own names. Each accepted song is
 * labelled afresh by `detectSections`, and the detected types are set against those its slides
 * carry. A song adds at most one count for each detected type and one for each used type, so a
 * long song weighs no more than a short one.
 */
import { mostFrequent } from '../../utils/collections/counting';
import { runsOf } from '../../utils/collections/runsOf';
import { hasText } from '../blankEdges';
import { isSongLabeledEnough } from '../labelWarning';
import { sectionKeyOf } from '../lyricSlides';
import { labelsTrusted } from '../provenance';
import type { LyricSlide, SongData } from '../song';
import { detectSections } from './detectSections';
import type { SectionProfile } from './sectionProfile';

const MAX_PROFILE_SONGS = 40;

/** Learns the church's habits from the songs that a person labelled. */
export function learnSectionProfile(library: IteratorObject<SongData>): SectionProfile {
  // The chain is lazy and `take` follows the filter, so rejected songs do not use up the limit and
  // reading stops once it is reached.
  const songs = library
    .filter((song) => !song.hidden && labelsTrusted(song) && isSongLabeledEnough(song.slides))
    .take(MAX_PROFILE_SONGS)
    .toArray();
  const profile: SectionProfile = { songs: songs.length, roleNames: {}, loneNumbered: {} };

  for (const { roles, lone } of songs.map(({ slides }) => sectionProfileOf(slides))) {
    for (const { detected, used } of roles) {
      const names = profile.roleNames[detected];
      profile.roleNames[detected] = { ...names, [used]: (names?.[used] ?? 0) + 1 };
    }
    for (const { type, isNumbered } of lone) {
      const counts = profile.loneNumbered[type] ?? { numbered: 0, plain: 0 };
      counts[isNumbered ? 'numbered' : 'plain']++;
      profile.loneNumbered[type] = counts;
    }
  }
  return profile;
}

/** What one song's labels say: the operator's name for each detected type, and how lone sections are numbered. */
function sectionProfileOf(slides: readonly LyricSlide[]) {
  // Null keeps the library's profile out; otherwise the detected types could already be renamed by
  // the very habits being learned.
  const results = detectSections(slides, { profile: null });
  const labelled = slides.flatMap((slide, at) =>
    slide.section && slide.lines.some(hasText)
      ? [{ slide, used: slide.section, detected: results[at]?.section }]
      : [],
  );

  // All slides of a run vote for the type detected on most of them, one vote per slide, so longer
  // sections weigh more.
  const votes = runsOf(labelled, ({ slide }) => sectionKeyOf(slide)).flatMap(({ items }) => {
    const detected = mostFrequent(items.map((item) => item.detected));
    return items.map(({ used }) => ({ detected, used }));
  });
  const roles = [...Map.groupBy(votes, ({ detected }) => detected)].flatMap(([detected, ofType]) => {
    const used = mostFrequent(ofType.map((vote) => vote.used));
    return detected && used ? [{ detected, used }] : [];
  });

  const lone = [...Map.groupBy(labelled, ({ used }) => used)].flatMap(([type, ofType]) => {
    // One distinct number means one section, however often it is sung. A type with both 1 and 2,
    // or with 1 and none, is left out.
    const numbers = new Set(ofType.map(({ slide }) => slide.sectionNumber));
    return numbers.size === 1 ? [{ type, isNumbered: !numbers.has(undefined) }] : [];
  });
  return { roles, lone };
}
