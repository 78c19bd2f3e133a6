/*
 * Works out the tone of the letters and the shade behind them from the brightness of the picture
 * under each line. It first settles a base, meaning a tone and the even shade that tone would
 * need, and then builds a test that tells whether a given pair of soft and flat shade is enough.
 * In automatic mode that test drives a search from weak to strong. With a chosen amount it only
 * reports whether the words can be read.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { Box } from '@shared/presets/node';
import { coversTooMuch, type LiftScrim, scrimAround, strengthOver } from './liftScrim';
import {
  cellsUnder,
  evenMap,
  isUsableMap,
  type LumaCell,
  type LumaMap,
  luminanceOf,
  type PictureLight,
} from './lumaMap';
import { wordsColourHex } from './postWords';
import { snapLiftAmount, type TextLift } from './textLift';

// Keeps the words readable on any photo, at the contrast that WCAG 2 asks for: light or dark letters, and behind them
// the lightest shade that does.

type Tone = 'light' | 'dark';
type TextRole = 'words' | 'secondary';

export interface LiftInput {
  canvas: CanvasSize;
  lines: readonly (Box & { role: TextRole })[];
  /** What a shade is put behind. */
  blocks: readonly Box[];
  /**
   * Widens each soft shade by half of this size on every side of its block.
   */
  wordsPx: number;
  luma?: LumaMap;
  /**
   * Stands in for the brightness when there is no usable map, with mid as the default.
   */
  light?: PictureLight;
  /** Chosen for the words, and then for every text. */
  colour?: string;
  lift: TextLift;
}

export interface Halo {
  colour: string;
  opacity: number;
  /** In parts of the text's size. */
  blur: number;
}

export interface LiftPlan {
  tone: Tone;
  /** The colour of the shade. */
  fill: string;
  /**
   * The strength of the soft shades on their plateau. When they are too big to use, it equals the
   * opacity of the flat shade.
   */
  peak: number;
  scrims: LiftScrim[];
  /** A shade over the whole picture. */
  flat: { fill: string; opacity: number } | null;
  halo: Halo | null;
  isReadable: boolean;
}

interface Base {
  tone: Tone;
  opacity: number;
  cap: number;
}

const CONTRAST = 4.5;
/**
 * Approximates how luminance relates to stored colour values, since the shade is reckoned as a
 * blend of the latter.
 */
const GAMMA = 2.2;
const FALLBACK_BRIGHTNESS: Record<PictureLight, number> = { dark: 0.2, mid: 0.45, bright: 1 };
const TONE_TEXT_COLOURS = {
  light: { words: '#FFFFFF', secondary: '#F2F2F2' },
  dark: { words: '#1F1F1F', secondary: '#1F1F1F' },
};
const SHADES = { light: '#000000', dark: '#FFFFFF' };

const SHADE_CAP = 0.62;
const CHOSEN_COLOUR_CAP = 0.7;
const LEAST_BASE = 0.2;
const MOST_CUSTOM_PEAK = 0.7;
const LEAST_PEAK = 0.12;
const MOST_PEAK = 0.45;
/** Dark letters are tried only where light ones would need more than this. */
const LIGHT_IS_FINE = 0.28;
const DARK_IS_FINE = 0.3;
const MOST_SPREAD_UNDER_DARK = 0.45;

const hundredths = (value: number) => Math.round(value * 100) / 100;
/**
 * Rounds up so that the shade is not weaker than needed. The small subtraction keeps 0.07 * 100,
 * which floating point makes slightly more than 7, from becoming 0.08.
 */
const upToHundredths = (value: number) => Math.ceil(value * 100 - 1e-9) / 100;

export function textColoursOf(tone: Tone, colour: string | undefined): Record<TextRole, string> {
  const chosen = colour && wordsColourHex(colour);
  return chosen ? { words: chosen, secondary: chosen } : TONE_TEXT_COLOURS[tone];
}

/** How strong a shade must be for a text over one cell. */
function neededShade(tone: Tone, text: number, cell: LumaCell): number {
  if (tone === 'light') {
    // White letters allow a luminance of 1.05 / 4.5 - 0.05, about 0.183. A cell whose bright end
    // is 1 then needs 1 - 0.183 ** (1 / 2.2), about 0.54 of black.
    const target = (text + 0.05) / CONTRAST - 0.05;
    return cell.bright <= target ? 0 : 1 - (target / cell.bright) ** (1 / GAMMA);
  }
  // Dark letters need a background that is bright enough, so the dark end of the cell counts. For
  // #1F1F1F the target is about 0.237, and a cell at 0.1 needs about 0.26 of white.
  const target = CONTRAST * (text + 0.05) - 0.05;
  if (cell.dark >= target) return 0;
  // Even pure white has a luminance of only 1, so no shade can reach this target.
  if (target >= 1) return Number.POSITIVE_INFINITY;
  const dark = cell.dark ** (1 / GAMMA);
  return (target ** (1 / GAMMA) - dark) / (1 - dark);
}

/** How strong a shade words need over some cells, in whichever tone needs less. */
export function shadeNeededBy(cells: readonly LumaCell[]): number {
  const needs = (['light', 'dark'] as const).map((tone) => {
    const text = luminanceOf(TONE_TEXT_COLOURS[tone].words);
    return Math.max(0, ...cells.map((cell) => neededShade(tone, text, cell)));
  });
  return Math.min(...needs);
}

/** The shadow of the letters themselves. */
export function liftHalo(tone: Tone, lift: TextLift): Halo | null {
  const colour = SHADES[tone];
  if (lift.kind === 'auto') return { colour, opacity: 0.4, blur: 0.25 };
  if (lift.kind !== 'custom' || lift.amount === 0) return null;
  // An amount of 100 gives 0.55, and 50 gives 0.275.
  return { colour, opacity: Math.round(lift.amount * 55) / 10_000, blur: 0.3 };
}

/** The amount that a church would choose to get this shade. */
export function liftAmountOf({ peak, flat, scrims }: LiftPlan): number {
  // Shades multiply what they let through: a peak of 0.45 and a flat 0.1 leave 0.55 * 0.9 = 0.495.
  // The peak counts only with scrims, as otherwise it would be counted twice beside the flat
  // shade.
  const clear = (1 - (scrims.length > 0 ? peak : 0)) * (1 - (flat?.opacity ?? 0));
  return snapLiftAmount(((1 - clear) * 100) / MOST_CUSTOM_PEAK) ?? 0;
}

class LiftPlanner {
  private readonly map: LumaMap;
  private readonly hasMap: boolean;

  constructor(private readonly input: LiftInput) {
    this.hasMap = isUsableMap(input.luma);
    this.map = isUsableMap(input.luma) ? input.luma : evenMap(FALLBACK_BRIGHTNESS[input.light ?? 'mid']);
  }

  plan(): LiftPlan {
    const { canvas, blocks, wordsPx, lift } = this.input;
    const base = this.base();
    const fill = SHADES[base.tone];
    const scrims = blocks.map((block) => scrimAround(block, wordsPx, canvas));
    const isTooBig = scrims.some((scrim) => coversTooMuch(scrim, canvas));
    // Without scrims only the flat shade counts in the test.
    const isReadable = this.readabilityTest(base.tone, isTooBig ? [] : scrims);
    const common = { tone: base.tone, fill, halo: liftHalo(base.tone, lift) };
    const flatOf = (opacity: number) => (opacity > 0 ? { fill, opacity } : null);

    if (lift.kind !== 'auto') {
      const peak = lift.kind === 'custom' ? hundredths((MOST_CUSTOM_PEAK * lift.amount) / 100) : 0;
      // The chosen amount is kept, but spread evenly over the whole picture.
      if (isTooBig)
        return { ...common, peak, scrims: [], flat: flatOf(peak), isReadable: isReadable(0, peak) };
      return { ...common, peak, scrims: peak > 0 ? scrims : [], flat: null, isReadable: isReadable(peak, 0) };
    }
    if (isTooBig)
      return { ...common, peak: base.opacity, scrims: [], flat: flatOf(base.opacity), isReadable: true };

    // Rounding at each step keeps the sum from drifting, so that the last try is exactly 0.45.
    for (let peak = LEAST_PEAK; peak <= MOST_PEAK; peak = hundredths(peak + 0.01))
      if (isReadable(peak, 0)) return { ...common, peak, scrims, flat: null, isReadable: true };

    let flat = 0.01;
    // Adds a flat shade to the strongest soft one. White letters on the plateau over a cell of
    // brightness 1 need 0.54, which takes a flat 0.16, as 1 - 0.55 * 0.84 = 0.538.
    while (flat < base.cap && !isReadable(MOST_PEAK, flat)) flat = hundredths(flat + 0.01);
    return { ...common, peak: MOST_PEAK, scrims, flat: flatOf(flat), isReadable: true };
  }

  /**
   * A cell under two lines appears twice, because each line has its own role and colour.
   */
  private cells() {
    return this.input.lines.flatMap((line) =>
      cellsUnder(this.map, this.input.canvas, line).map((cell) => ({ line, cell })),
    );
  }

  private needOf(tone: Tone, role: TextRole, cell: LumaCell): number {
    return neededShade(tone, luminanceOf(textColoursOf(tone, this.input.colour)[role]), cell);
  }

  private baseOf(tone: Tone, cap: number): Base {
    const need = Math.max(0, ...this.cells().map(({ line, cell }) => this.needOf(tone, line.role, cell)));
    // The cell with the greatest need decides, within 0.2 and the cap. Only an unreachable need
    // stays infinite.
    const opacity = Math.min(cap, Math.max(LEAST_BASE, upToHundredths(need)));
    return { tone, cap, opacity: need === Number.POSITIVE_INFINITY ? need : opacity };
  }

  private base(): Base {
    const { colour } = this.input;
    // A chosen colour fixes the tone, so the other one is not tried.
    if (colour && wordsColourHex(colour)) {
      const base = this.baseOf(colour === 'charcoal' ? 'dark' : 'light', CHOSEN_COLOUR_CAP);
      return { ...base, opacity: Math.min(base.opacity, base.cap) };
    }

    const light = this.baseOf('light', SHADE_CAP);
    const isEven = this.cells().every(({ cell }) => cell.spread <= MOST_SPREAD_UNDER_DARK);
    // Dark letters need a real map and calm cells. An even luminance of 0.5 would take 0.37 of
    // black, but no white at all, so there the dark tone wins at the least base of 0.2.
    if (!this.hasMap || light.opacity <= LIGHT_IS_FINE || !isEven) return light;

    const dark = this.baseOf('dark', SHADE_CAP);
    return dark.opacity <= DARK_IS_FINE && dark.opacity < light.opacity ? dark : light;
  }

  /** Whether every text can be read under a peak and a flat shade. */
  private readabilityTest(tone: Tone, scrims: readonly LiftScrim[]) {
    // Needs and strengths do not depend on the peak or the flat shade, so they are computed once
    // and reused at every step of the search.
    const needs = this.cells().map(({ line, cell }) => {
      // Cuts the cell down to what the line covers. The strength is taken at the farthest corner,
      // so a whole cell would make the shade seem weaker than it is behind the text.
      const x = Math.max(line.x, cell.box.x);
      const y = Math.max(line.y, cell.box.y);
      const part = {
        x,
        y,
        width: Math.min(line.x + line.width, cell.box.x + cell.box.width) - x,
        height: Math.min(line.y + line.height, cell.box.y + cell.box.height) - y,
      };
      return {
        need: this.needOf(tone, line.role, cell),
        strengths: scrims.map((scrim) => strengthOver(scrim, part)),
      };
    });

    return (peak: number, flat: number): boolean =>
      needs.every(({ need, strengths }) => {
        const clear = strengths.reduce((left, strength) => left * (1 - peak * strength), 1 - flat);
        // The tiny margin keeps rounding errors from failing a shade that just meets the need.
        return 1 - clear + 1e-9 >= need;
      });
  }
}

export function planTextLift(input: LiftInput): LiftPlan {
  return new LiftPlanner(input).plan();
}
