import { hasText } from '../blankEdges';

const COUNT = String.raw`(?:[x×]\s?([2-9])|([2-9])\s?(?:[x×]|times))`;
const OPEN = String.raw`[([]\s*`;
const CLOSE = String.raw`\s*[)\]]`;

/** "x2", "(3x)" or "(repeat)" at the end of a line. A bare "repeat" may well be sung. */
const TRAILING_NOTE = new RegExp(
  String.raw`(?:${OPEN}(?:repeat|(?:repeat\s+)?${COUNT})${CLOSE}|(?:^\s*repeat\s+|^|\s)${COUNT}|^\s*repeat)\s*$`,
  'i',
);

interface RepeatNote {
  /** The line without its note; empty when the note stands alone. */
  words: string;
  times: number;
}

function repeatNoteOf(line: string): RepeatNote | undefined {
  const match = TRAILING_NOTE.exec(line);
  return match
    ? { words: line.slice(0, match.index).trimEnd(), times: Number(match.slice(1).find(Boolean) ?? 2) }
    : undefined;
}

export function isStandaloneRepeatNote(line: string): boolean {
  return repeatNoteOf(line)?.words === '';
}

export function findRepeatNotes(lines: readonly string[]): RepeatNote[] {
  return lines.flatMap((line) => repeatNoteOf(line) ?? []);
}

export function removeRepeatNotes(lines: readonly string[]): string[] {
  return lines
    .filter((line) => !isStandaloneRepeatNote(line))
    .map((line) => repeatNoteOf(line)?.words ?? line);
}

/** A note after words repeats that line. One that stands alone repeats what came since the last such note. */
export function writeOutRepeatNotes(lines: readonly string[]): string[] {
  const written: string[] = [];
  let passageStart = 0;
  let leadingTimes = 1;

  function repeatPassage(times: number) {
    const passage = written.slice(passageStart);
    for (let time = 1; time < times; time++) written.push(...passage);
    passageStart = written.length;
  }

  for (const line of lines) {
    const note = repeatNoteOf(line);
    if (!note) written.push(line);
    else if (note.words) written.push(...Array<string>(note.times).fill(note.words));
    else if (written.some(hasText)) repeatPassage(note.times);
    else leadingTimes = note.times;
  }

  // A note above the words stands for the whole stanza.
  passageStart = 0;
  repeatPassage(leadingTimes);
  return written;
}
