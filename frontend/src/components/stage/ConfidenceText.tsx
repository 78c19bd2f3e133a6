/*
 * Lays out one text node of the stage display. The text is stripped to plain words, measured with
 * the same font, style and weight that it is drawn with, and given the size that the fitting
 * returns.
 */
import { plainTextOf } from '@shared/presets/emphasis';
import { DEFAULT_FONT_FAMILY, DEFAULT_LINE_HEIGHT } from '@shared/presets/node';
import { cssShadowOf, nodeShadow } from '@shared/presets/style/shadow';
import { useFontLoadTick } from '@/hooks/drawing/useFontLoadTick';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { cssFontFamily } from '@/utils/drawing/fonts/fontLoader';
import { fitTextToBox } from '@/utils/drawing/text/fitTextToBox';
import { wordBreakStyle } from '@/utils/drawing/text/textStyle';
import { type ConfidenceNode, placeNode, STAGE_PALETTE } from '@/utils/stage/confidenceNode';

/** Bold whatever the node says: a stage monitor is read from far away. */
const FONT_WEIGHT = 700;

const VERTICAL_PLACES = { top: 'flex-start', middle: 'center', bottom: 'flex-end' };

/** Text in a node's box, shrunk until it fits. */
export function ConfidenceText({ node, text }: { node: ConfidenceNode; text: string }) {
  // The operator's scale changes the size that fitting starts from, not the result: 48 at a scale
  // of 1.25 asks for 60, which may still be shrunk to the box.
  const textScale = useUnifiedStore((state) => state.settings.confidenceMonitor.textScale);
  // Renders again when a font has loaded, as a size measured with a substitute font may no longer
  // fit.
  useFontLoadTick();

  const box = placeNode(node);
  const words = plainTextOf(text);
  const { fontFamily = DEFAULT_FONT_FAMILY, fontStyle = 'normal' } = node;

  const { fontSize } = fitTextToBox({
    text: words,
    role: 'slide-body',
    isClipped: true,
    width: box.width,
    height: box.height,
    fontSize: Math.round((node.fontSize ?? 48) * textScale),
    fontWeight: FONT_WEIGHT,
    fontFamily,
    fontStyle,
  });

  // With "safe", text too tall for the box falls back to the top, so that its first lines are not
  // cut off. Without an align the span is centred as a block while its lines stay left-aligned.
  return (
    <div
      data-confidence-role={node.role}
      className="flex flex-col overflow-hidden whitespace-pre-wrap"
      style={{
        ...box,
        ...wordBreakStyle(words),
        justifyContent: `safe ${VERTICAL_PLACES[node.verticalAlign ?? 'middle']}`,
        alignItems: node.align ? 'stretch' : 'center',
        textAlign: node.align ?? 'left',
        fontFamily: cssFontFamily(fontFamily),
        fontWeight: FONT_WEIGHT,
        fontSize,
        fontStyle,
        lineHeight: DEFAULT_LINE_HEIGHT,
        color: node.fill ?? STAGE_PALETTE.primaryText,
        textShadow: cssShadowOf(nodeShadow(node)),
      }}
    >
      <span className="own-direction">{words}</span>
    </div>
  );
}
