/*
 * Judges whether a text stands out from sampled backdrop colours, and finds changes that would
 * make it do so. The assessment lays the text's own bars and halo over each sample before
 * measuring contrast. Suggestions go through that same assessment with their changes applied, so
 * both always agree. The samples can be reused for this because the fixes alter the text and not
 * what lies behind it.
 */
import { parseColorRgba } from '@shared/color/color';
import { blendOver, contrastRatio, type Rgb } from '@shared/color/contrast';
import type { PresetNode } from '@shared/presets/node';
import { contrastColorFor, gradientDisplayColor } from '@shared/presets/style/fill';
import { outlineColorOf, outlineThicknessOf, withOutlineOn } from '@shared/presets/style/outline';
import { HALO_SHADOW } from '@shared/presets/style/shadowStyles';
import { normalizeLineBackground, withTextBarsOn } from '@shared/presets/style/textBars';
import { clamp } from '@shared/utils/clamp';
import type { NodeChanges } from '../document/links';
import type { Sample } from './backdrop';

const LEAST_CONTRAST = 4.5;
/**
 * With 128 samples, at least 96 must be known; 95 give no verdict.
 */
const MOST_UNDETERMINED = 0.25;
const HALO_STRENGTH = 0.6;
const MOST_FIXES = 3;

/** `p10` is the contrast that nine tenths of the text reach. */
type Verdict = { status: 'unknown'; p10: null } | { status: 'ok' | 'hard-to-read'; p10: number };

export interface ReadabilityFix {
  id: 'shadow' | 'outline' | 'text-bar' | 'text-color';
  label: string;
  updates: NodeChanges;
}

const unknownReadability: Verdict = { status: 'unknown', p10: null };

const isLowContrast = (ratio: number) => ratio < LEAST_CONTRAST;
const textColorOf = ({ fill }: PresetNode) => gradientDisplayColor(fill) ?? fill ?? '#FFFFFF';

/**
 * A colour that cannot be parsed changes nothing: the colour below is returned.
 */
function laidOver(color: string, opacity: number, below: Rgb): Rgb {
  const top = parseColorRgba(color);
  return top ? blendOver(top, opacity, below) : below;
}

/** The backdrop as the text's own bars and halo leave it. A shadow that falls to one side does not count. */
function behindGlyphs({ lineBackground, shadow }: PresetNode, sample: Rgb): Rgb {
  const bars = normalizeLineBackground(lineBackground);
  const barred = bars.isEnabled ? laidOver(bars.color, bars.opacity, sample) : sample;
  if (!shadow || shadow.enabled === false) return barred;

  // An offset of (1, 1) has length 1.4 and still counts as a halo; (2, 2) has 2.8 and does not.
  const isHalo = shadow.radius >= 8 && Math.hypot(shadow.offset?.x ?? 0, shadow.offset?.y ?? 0) <= 2;
  return isHalo ? laidOver(shadow.color, HALO_STRENGTH * shadow.opacity, barred) : barred;
}

/**
 * Size 32 gives 1.92, raised to 3; size 100 gives 6; size 400 gives 24, held at 18.
 */
const leastUsefulOutline = ({ fontSize = 32 }: PresetNode) => clamp(0.06 * fontSize, 3, 18);

function usefulOutlineOf(node: PresetNode): Rgb | null {
  const isUseful =
    node.textEffect === 'solid' && outlineThicknessOf(node.effectPadding) >= leastUsefulOutline(node);
  return isUseful ? parseColorRgba(outlineColorOf(node.effectColor)) : null;
}

export function assessTextReadability(node: PresetNode, samples: readonly Sample[]): Verdict {
  const known = samples.filter((sample) => sample !== null);
  const fill = parseColorRgba(textColorOf(node));
  const outline = usefulOutlineOf(node);
  if (!fill || known.length < samples.length * (1 - MOST_UNDETERMINED)) return unknownReadability;

  const contrasts = known.map((sample) => {
    const backdrop = behindGlyphs(node, sample);
    // A translucent text takes on some of its backdrop's colour, which lowers its contrast.
    const seen = blendOver(fill, node.opacity ?? 1, backdrop);
    // Either the fill or the outline is enough to carry a glyph, so the stronger one counts.
    return Math.max(contrastRatio(seen, backdrop), outline ? contrastRatio(outline, backdrop) : 0);
  });

  // For 128 samples this is index 12, the thirteenth lowest, so a small bad patch does not decide
  // the verdict. Sorting in place is harmless on an array made just above.
  const p10 = contrasts.sort((a, b) => a - b)[Math.floor(0.1 * contrasts.length)];
  // Reached with no samples at all, since zero known out of zero passes the check above.
  if (p10 === undefined) return unknownReadability;
  return { status: isLowContrast(p10) ? 'hard-to-read' : 'ok', p10 };
}

function candidateFixes(node: PresetNode): ReadabilityFix[] {
  const color = textColorOf(node);

  // The order matters, as it decides which kinds survive the limit. The two text colours share an
  // id so that at most one of them is offered.
  return [
    {
      id: 'shadow',
      label: 'Add shadow',
      updates: { shadow: { ...HALO_SHADOW, color: contrastColorFor(color) } },
    },
    { id: 'outline', label: 'Add outline', updates: withOutlineOn(node, color) },
    {
      id: 'text-bar',
      label: 'Add text bar',
      updates: { lineBackground: withTextBarsOn(node.lineBackground) },
    },
    { id: 'text-color', label: 'Use white text', updates: { fill: '#FFFFFF' } },
    { id: 'text-color', label: 'Use black text', updates: { fill: '#000000' } },
  ];
}

/** Up to three changes that each make the text readable: the best one of each kind. */
export function suggestReadabilityFixes(node: PresetNode, samples: readonly Sample[]): ReadabilityFix[] {
  const verdictOf = (fix: ReadabilityFix) => assessTextReadability({ ...node, ...fix.updates }, samples);
  const working = candidateFixes(node).filter((fix) => verdictOf(fix).status === 'ok');

  // Groups keep the order in which their ids first appear, so when all four kinds work, the text
  // colour is dropped. Within a kind, a tie keeps the earlier fix.
  return [...Map.groupBy(working, (fix) => fix.id).values()]
    .map((kind) =>
      kind.reduce((best, fix) => (Number(verdictOf(fix).p10) > Number(verdictOf(best).p10) ? fix : best)),
    )
    .slice(0, MOST_FIXES);
}
