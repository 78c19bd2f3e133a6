/*
 * Places each text run as an absolutely positioned block on the canvas and fills in defaults for
 * what the run leaves out. A run with an enabled line background is split at its line breaks, so
 * that each line gets a bar of its own; any other run stays in one piece.
 */
import { colorWithOpacity } from '@shared/color/color';
import type { TextRun } from '@shared/engineFeed/engineFrame';
import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { DEFAULT_LINE_HEIGHT } from '@shared/presets/node';
import type { CSSProperties } from 'react';
import { fontOfRun, textOfRun } from '@/services/engineFeed/layerNodes';
import { cssFontFamily } from '@/utils/drawing/fonts/fontLoader';

/** A run's x is its anchor: the left edge, the centre or the right edge, by its alignment. */
const ALIGNMENTS = {
  left: { textAlign: 'left', alignItems: 'flex-start', translate: '0 -50%' },
  center: { textAlign: 'center', alignItems: 'center', translate: '-50% -50%' },
  right: { textAlign: 'right', alignItems: 'flex-end', translate: '-100% -50%' },
} as const;

/** The text runs of a layer frame, in pixels of the projector canvas. */
export function TextOverlay({ runs }: { runs: readonly TextRun[] }) {
  return runs.map((run, index) => <Run key={index} run={run} />);
}

function Run({ run }: { run: TextRun }) {
  const { style, layout, lineBackground: bars } = run;
  const { family, weight, style: fontStyle } = fontOfRun(run);
  const fontSize = style?.fontSize ?? 48;
  // A missing or unknown alignment counts as centre, so the lookup in ALIGNMENTS always finds an
  // entry.
  const align = style?.align === 'left' || style?.align === 'right' ? style.align : 'center';
  const middle = PROJECTOR_CANVAS_SIZE.height / 2;

  // Every alignment shifts the block up by half its height, so top is the middle of the block and
  // not its upper edge. A run with bars ignores its own y and sits at mid-canvas. Without a given
  // spacing the gap is 0.3 of the font size but at least 25: size 48 gives 14.4 and so 25, size
  // 100 gives 30.
  const block: CSSProperties = {
    ...ALIGNMENTS[align],
    left: layout?.x ?? PROJECTOR_CANVAS_SIZE.width / 2,
    top: bars?.isEnabled ? middle : (layout?.y ?? middle),
    width: layout?.maxWidth ?? 1600,
    gap: bars?.spacing ?? Math.max(25, 0.3 * fontSize),
    color: style?.color ?? '#FFFFFF',
    fontFamily: cssFontFamily(family),
    fontWeight: weight,
    fontStyle,
    fontSize,
    lineHeight: DEFAULT_LINE_HEIGHT,
  };

  const bar: CSSProperties | undefined = bars?.isEnabled
    ? {
        background: colorWithOpacity(bars.color ?? '#000000', bars.opacity ?? 0.7),
        padding: `${bars.height ?? 12}px 20px`,
        borderRadius: bars.cornerRadius ?? 0,
      }
    : undefined;

  const text = textOfRun(run);
  // Without bars the line breaks stay in the single span, where whitespace-pre-line keeps them.
  // With bars, "A\n\nB" gives three pieces, and the blank one is dropped below, so no empty bar is
  // drawn between A and B.
  const pieces = bar ? text.split('\n') : [text];

  return (
    <div className="text-overlay absolute flex flex-col whitespace-pre-line" style={block}>
      {pieces.map(
        (piece, index) =>
          piece.trim() && (
            <span key={index} className="own-direction" style={bar}>
              {piece}
            </span>
          ),
      )}
    </div>
  );
}
