/*
 * Describes in tables of readers which members of a song are written to its canonical form.
 * `readMembers` walks the outer table, whose readers walk the nested ones for slides, versions,
 * background and metadata. An optional member of the wrong type is left out, while a wrong entry
 * in a list throws with its path.
 */
import type { AdLibMark, LyricSlide, SongBackground, SongData, SongVersion } from '@shared/song/song';
import {
  flag,
  listOf,
  type MembersOf,
  number,
  onlyTrue,
  type Reader,
  readMembers,
  record,
  requiredRecord,
  requiredText,
  stays,
  text,
  unlessEmpty,
} from './readers';

const AD_LIB = { line: number, group: text, hidden: flag } satisfies MembersOf<AdLibMark>;

/**
 * `flag` keeps false and `onlyTrue` drops it, so `hidden: false` is written for a slide but
 * `labelUnsure: false` is not.
 */
const LYRIC_SLIDE = {
  id: text,
  section: text,
  sectionNumber: number,
  lines: listOf(requiredText),
  maxLines: number,
  notes: text,
  verticalAlign: text,
  hidden: flag,
  adLibs: listOf(requiredRecord(AD_LIB)),
  customLabel: text,
  labelUnsure: onlyTrue,
} satisfies MembersOf<LyricSlide>;

const slides = listOf(requiredRecord(LYRIC_SLIDE));

const VERSION = {
  id: requiredText,
  name: requiredText,
  slides,
  madeByClash: onlyTrue,
} satisfies MembersOf<SongVersion>;

const BACKGROUND = {
  mediaId: text,
  mediaType: text,
  loopVideo: flag,
  relPath: stays,
  thumbRelPath: stays,
} satisfies MembersOf<SongBackground>;

const METADATA = {
  tags: listOf(requiredText),
  createdAt: stays,
  updatedAt: stays,
  importFingerprint: stays,
} satisfies MembersOf<NonNullable<SongData['metadata']>>;

const background: Reader = (value, path) => {
  // Without a `mediaId` the whole background goes: `{ relPath: 'media/x.jpg', loopVideo: true }`
  // reads as `{ loopVideo: true }`, which names no media.
  const members = record(BACKGROUND)(value, path);
  return members?.mediaId ? members : undefined;
};

/**
 * `id` and `sharedId` stay out of this table because `canonicalForm` sets the `id` of the body
 * itself.
 */
const SONG = {
  id: stays,
  sharedId: stays,
  title: text,
  artist: text,
  ccli: text,
  copyright: text,
  key: text,
  tempo: number,
  formatVersion: text,
  defaultPreset: text,
  defaultBackground: background,
  metadata: record(METADATA),
  slides,
  hidden: onlyTrue,
  hiddenAsDuplicateOf: text,
  keepBothWith: unlessEmpty(listOf(requiredText)),
  versions: unlessEmpty(listOf(requiredRecord(VERSION))),
  defaultVersionId: text,
  smartSplitApplied: onlyTrue,
  cloudVersion: stays,
} satisfies MembersOf<SongData>;

export function canonicalSong(song: Record<string, unknown>) {
  return readMembers(song, SONG);
}
