import {
  flag,
  listOf,
  type Members,
  number,
  onlyTrue,
  type Reader,
  readMembers,
  record,
  requiredRecord,
  requiredText,
  text,
  unlessEmpty,
} from './readers';

const AD_LIB: Members = { line: number, group: text, hidden: flag };

const LYRIC_SLIDE: Members = {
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
};

const slides = listOf(requiredRecord(LYRIC_SLIDE));

const VERSION: Members = { id: requiredText, name: requiredText, slides, madeByClash: onlyTrue };

const background: Reader = (value, path) => {
  const members = record({ mediaId: text, mediaType: text, loopVideo: flag })(value, path);
  return members?.mediaId ? members : undefined;
};

const SONG: Members = {
  title: text,
  artist: text,
  ccli: text,
  copyright: text,
  key: text,
  tempo: number,
  formatVersion: text,
  defaultPreset: text,
  defaultBackground: background,
  metadata: record({ tags: listOf(requiredText) }),
  slides,
  hidden: onlyTrue,
  hiddenAsDuplicateOf: text,
  keepBothWith: unlessEmpty(listOf(requiredText)),
  versions: unlessEmpty(listOf(requiredRecord(VERSION))),
  defaultVersionId: text,
  smartSplitApplied: onlyTrue,
};

export function canonicalSong(song: Record<string, unknown>) {
  return readMembers(song, SONG);
}
