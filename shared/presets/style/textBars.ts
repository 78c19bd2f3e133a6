import type { LineBackground } from '../node';

export type TextBars = Required<Omit<LineBackground, 'spacing'>>;

export const DEFAULT_BAR_PADDING = 12;
/** A bar pads this many times its vertical padding at each side. */
export const BAR_SIDE_PADDING_RATIO = 1.5;

/** A record without a mode is the older single box behind the whole text. */
function lineBarModeOf(bars: LineBackground | undefined): TextBars['mode'] {
  return bars?.mode === 'fit' || bars?.mode === 'full' ? bars.mode : 'block';
}

export function normalizeLineBackground(bars: LineBackground | undefined): TextBars {
  return {
    isEnabled: bars?.isEnabled ?? false,
    mode: lineBarModeOf(bars),
    color: bars?.color ?? '#000000',
    opacity: bars?.opacity ?? 0.7,
    height: bars?.height ?? DEFAULT_BAR_PADDING,
    cornerRadius: bars?.cornerRadius ?? 0,
  };
}

export function withTextBarsOn(bars: LineBackground | undefined): TextBars {
  return { ...normalizeLineBackground(bars ?? { mode: 'fit' }), isEnabled: true };
}
