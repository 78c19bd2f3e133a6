import { colorWithOpacity } from '@shared/color/color';
import type { PresetNode } from '@shared/presets/node';
import { BAR_SIDE_PADDING_RATIO, type TextBars as TextBarSettings } from '@shared/presets/style/textBars';
import type { CSSProperties } from 'react';
import { Words } from './Words';

/** The style of the box that carries a bar: around the whole text, or around each of its lines. */
export function barStyle(bars: TextBarSettings): CSSProperties {
  return {
    display: bars.mode === 'block' ? 'inline-block' : 'inline',
    boxDecorationBreak: 'clone',
    padding: `${bars.height}px ${bars.height * BAR_SIDE_PADDING_RATIO}px`,
    borderRadius: bars.cornerRadius,
    background: colorWithOpacity(bars.color, bars.opacity),
  };
}

interface TextBarsProps {
  bars: TextBarSettings;
  boxWidth: number;
  text: string;
  fontWeight: PresetNode['fontWeight'];
}

export function TextBars({ bars, boxWidth, ...words }: TextBarsProps) {
  if (bars.mode === 'block') {
    return (
      <div style={barStyle(bars)}>
        <Words {...words} />
      </div>
    );
  }

  const isFullWidth = bars.mode === 'full';
  const opaqueBar = barStyle({ ...bars, opacity: 1 });
  const extension = isFullWidth && {
    padding: `${bars.height}px ${bars.height * BAR_SIDE_PADDING_RATIO + boxWidth}px`,
    margin: `0 ${-boxWidth}px`,
  };

  // The bars lie in a layer of their own, so that they neither cover the line above nor darken where they meet.
  const barLayer: CSSProperties = {
    position: 'absolute',
    inset: 0,
    opacity: bars.opacity,
    color: 'transparent',
    textShadow: 'none',
    WebkitTextStroke: 0,
    clipPath: isFullWidth ? `inset(${-bars.height}px 0 round ${bars.cornerRadius}px)` : undefined,
  };

  return (
    <div
      data-line-bars={bars.mode}
      style={{ position: 'relative', width: '100%', margin: `${bars.height}px 0` }}
    >
      <div data-line-bar-layer aria-hidden style={barLayer}>
        <Words {...words} lineStyle={{ ...opaqueBar, ...extension }} skipsEmptyLines={!isFullWidth} />
      </div>
      <Words
        {...words}
        lineStyle={{ ...opaqueBar, position: 'relative', background: 'none' }}
        skipsEmptyLines={!isFullWidth}
      />
    </div>
  );
}
