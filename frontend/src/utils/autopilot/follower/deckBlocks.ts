import { tokenizeFollowerWord } from '@shared/autopilot/tokenizeFollowerWord';

interface LabelledSlide {
  /** The section of the song that the slide belongs to. */
  section: string | null;
  text: string;
}

/**
 * Numbers the parts of a song, one number for each slide. A part is a section, or one round of a section that is sung
 * several times in a row: the words alone cannot tell those rounds apart.
 */
export function computeDeckBlockIds(slides: readonly LabelledSlide[]): number[] {
  const rounds = sectionsOf(slides).flatMap((section, index) =>
    roundsOf(section.map(({ text }) => tokenizeFollowerWord(text).join(' '))).map((round) => [index, round]),
  );

  let blockId = 0;
  return rounds.map(([section, round], index) => {
    const [sectionBefore, roundBefore] = rounds[index - 1] ?? [section, round];
    if (section !== sectionBefore || round !== roundBefore) blockId += 1;
    return blockId;
  });
}

function sectionsOf(slides: readonly LabelledSlide[]): LabelledSlide[][] {
  const sections: LabelledSlide[][] = [];
  for (const slide of slides) {
    const section = sections.at(-1);
    if (section && (section[0]?.section || null) === (slide.section || null)) section.push(slide);
    else sections.push([slide]);
  }
  return sections;
}

/** For each slide of a section the round that it belongs to, or 0. One slide that repeats itself makes no rounds. */
function roundsOf(texts: readonly string[]): number[] {
  const rounds: number[] = [];
  let round = 0;

  while (rounds.length < texts.length) {
    const { period, times } = findRepeat(texts.slice(rounds.length));
    for (let time = 0; time < times; time += 1) {
      if (period > 1) round += 1;
      rounds.push(...Array.from({ length: period }, () => (period > 1 ? round : 0)));
    }
  }
  return rounds;
}

/** The fewest texts that come at least twice in a row at the start, and how often they do. */
function findRepeat(texts: readonly string[]): { period: number; times: number } {
  for (let period = 1; period <= texts.length / 2; period += 1) {
    const first = texts.slice(0, period);
    let times = 1;
    while (first.every((text, index) => texts[times * period + index] === text)) times += 1;
    if (times > 1) return { period, times };
  }
  return { period: 1, times: 1 };
}
