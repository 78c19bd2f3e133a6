import { collapseWhitespace } from '../formats/stripRtf';

/** On fewer slides than this, a shared line is as likely a lyric as a template's caption. */
const MIN_SLIDES = 4;
const NEARLY_EVERY_SLIDE = 0.8;

/** Removes the header and footer lines that a deck's template prints on nearly every slide. */
export function stripRepeatedChrome(slides: string[][]): string[][] {
  const flip = (list: string[][]) => list.map((lines) => lines.toReversed());
  const stripped = flip(stripSharedStart(flip(stripSharedStart(slides))));

  // A chant repeats all of its words; that is the song.
  const emptied = stripped.filter((lines) => lines.length === 0).length;
  return emptied > slides.length / 2 ? slides : stripped;
}

function stripSharedStart(slides: string[][]): string[][] {
  const needed = Math.max(MIN_SLIDES, Math.ceil(slides.length * NEARLY_EVERY_SLIDE));
  const runLengths = new Map<string[], number>();
  let carriers = slides;

  for (let index = 0; carriers.length > 0; index++) {
    const byLine = Map.groupBy(
      carriers.filter((lines) => index < lines.length),
      (lines) => collapseWhitespace(lines[index] ?? ''),
    );
    carriers = byLine.values().find((sharing) => sharing.length >= needed) ?? [];
    for (const lines of carriers) runLengths.set(lines, index + 1);
  }
  return slides.map((lines) => lines.slice(runLengths.get(lines)));
}
