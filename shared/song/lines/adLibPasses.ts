/*
 * Marks the lines around the sung text by running a fixed list of finders over the whole song. A
 * line with a family recurs and so speaks for sung text; headers, vocables, echoes and asides are
 * taken only from lines without one, while call-ins are judged by all occurrences of their words.
 * Marks are written onto the line objects after each finder, where later finders can read them.
 */
import type { LiveLine } from './liveLines';
import { endsSentence } from './phrasing';

const MAX_HEADER_LINES = 4;
const MAX_ECHO_WORDS = 6;
const MAX_CALL_IN_WORDS = 4;
const MIN_CLOSING_TALK_LINES = 3;

const VOCABLE = /^(?:o+h*|a+h+|w+h*o+a*h*|w+h*o+a+h*|ye+a+h*|he+y+|m+h*m+|hm+|la|na|da|ba)$/;
const REVERENT_WORD = /^(?:you|your|yours|he|him|his|thee|thou|thy|lord|god|jesus)$/i;
const GUIDANCE_PHRASES = [
  'come on',
  'sing it',
  'sing that',
  'lets sing',
  'we sing it',
  'one more time',
  'everybody',
  'somebody',
  'lift your hands',
  'lift your voice',
  'put your hands',
  'make some noise',
  'if you believe',
  'in this room',
];

const isOutlier = (line: LiveLine) => line.family === undefined;
const closesSection = (line: LiveLine) => line.endsUnit || line.closesPass;

/** Marks the lines that a leader adds around the sung text. A line keeps the first mark it gets. */
export function markAdLibs(lines: readonly LiveLine[]): void {
  const passes = [
    ['header', findHeaders],
    ['vocable', findVocables],
    ['tag', findEchoTags],
    ['call-in', findCallIns],
    ['guiding', findGuidingLines],
  ] as const;

  // The order matters: a line that fits two finders keeps the earlier kind, and findCallIns reads
  // marks that the finders before it have set.
  for (const [kind, find] of passes) {
    for (const line of find(lines)) line.mark ??= kind;
  }
}

function findHeaders(lines: readonly LiveLine[]): LiveLine[] {
  return lines.flatMap((first, at) => {
    if (!first.followsMetadata) return [];

    const run = lines.slice(at, at + MAX_HEADER_LINES);
    // The first line is tested too, so a recurring first line gives 0 and no headers; -1 means
    // that nothing stopped the run, which then keeps up to four lines.
    const end = run.findIndex(
      (line) => !isOutlier(line) || line.unit !== first.unit || (line !== first && line.followsMetadata),
    );
    return end < 0 ? run : run.slice(0, end);
  });
}

function findVocables(lines: readonly LiveLine[]): LiveLine[] {
  return lines.filter(
    (line) => isOutlier(line) && line.key && line.tokens.every((word) => VOCABLE.test(word)),
  );
}

function findEchoTags(lines: readonly LiveLine[]): LiveLine[] {
  return lines.filter(
    (line, at) =>
      line.key &&
      line.tokens.length <= MAX_ECHO_WORDS &&
      lines[at - 1]?.key.endsWith(` ${line.key}`) &&
      isOutlier(line) &&
      closesSection(line),
  );
}

function findCallIns(lines: readonly LiveLine[]): LiveLine[] {
  function callsIn(line: LiveLine, at: number): boolean {
    const [previous, next] = [lines[at - 1], lines[at + 1]];
    const leadsNext = next?.key.startsWith(`${line.key} `) && next.tokens.length >= line.tokens.length + 2;
    const followsAdLib = previous?.mark && (previous.mark === 'header' || closesSection(previous));
    return Boolean(leadsNext && (line.startsUnit || followsAdLib || line.closesPass));
  }

  // One occurrence that does not lead into a longer line shows that the words are sung, and it
  // spares all their other occurrences.
  const sungKeys = new Set(lines.filter((line, at) => !callsIn(line, at)).map(({ key }) => key));
  return lines.filter(({ key, tokens }) => key && tokens.length <= MAX_CALL_IN_WORDS && !sungKeys.has(key));
}

function findGuidingLines(lines: readonly LiveLine[]): LiveLine[] {
  const capitalisesReverence = lines.flatMap(capitalisedReverentWords).length >= 2;
  const isGuidanceLike = (line: LiveLine) =>
    hasGuidancePhrase(line) || (capitalisesReverence && hasLowerCaseReverentWord(line));

  const asides = lines.filter((line, at) => {
    const [previous, next] = [lines[at - 1], lines[at + 1]];
    const standsBetween = previous?.family && (line.endsUnit || next?.family);
    return isOutlier(line) && standsBetween && isGuidanceLike(line);
  });

  // Without any recurring line findLastIndex gives -1, so the run is the whole song, and the
  // length check below rejects it.
  const closingRun = lines.slice(lines.findLastIndex((line) => !isOutlier(line)) + 1);
  const endsInTalk =
    closingRun.length >= MIN_CLOSING_TALK_LINES &&
    closingRun.length < lines.length &&
    closingRun.some(hasGuidancePhrase) &&
    closingRun.filter(isGuidanceLike).length * 2 > closingRun.length;

  // More than half of the closing run has to sound like guidance, but then all of it is marked:
  // with two such lines of three, 4 > 3, the third goes along.
  return endsInTalk ? [...asides, ...closingRun] : asides;
}

/**
 * The spaces on both sides keep matches to whole words, so "welcome on" does not count as "come
 * on".
 */
const hasGuidancePhrase = ({ key }: LiveLine) =>
  GUIDANCE_PHRASES.some((phrase) => ` ${key} `.includes(` ${phrase} `));

const wordsOf = ({ text }: LiveLine) => text.trim().split(/\s+/);
const bare = (word: string) => word.replace(/\P{L}/gu, '');

function capitalisedReverentWords(line: LiveLine): string[] {
  // A capital at the start of a line or sentence says nothing about reverence, so such words are
  // not counted.
  return wordsOf(line)
    .filter((_, at, words) => at > 0 && !endsSentence(words[at - 1] ?? ''))
    .map(bare)
    .filter((word) => /^\p{Lu}/u.test(word) && REVERENT_WORD.test(word));
}

/** Where "You" is God, a lower-case "you" is said to the congregation. */
function hasLowerCaseReverentWord(line: LiveLine): boolean {
  return wordsOf(line)
    .slice(1)
    .map(bare)
    .some((word) => /^\p{Ll}/u.test(word) && REVERENT_WORD.test(word));
}
