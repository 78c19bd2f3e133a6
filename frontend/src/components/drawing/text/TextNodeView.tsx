/*
 * Draws one text node as an absolutely placed flex box, holding either words to read or a field to
 * type in. Both branches take position, alignment and type from boxStyle. The displayed branch
 * draws bars and emphasis through TextBars and Words, while the edited one hands the raw text to
 * InPlaceField and reports changes through callbacks that name the node.
 */
import type { PresetNode } from '@shared/presets/node';
import { textWrapStyle } from '@shared/presets/roles/textRole';
import { gradientDisplayColor } from '@shared/presets/style/fill';
import type { OutlineFields } from '@shared/presets/style/outline';
import { normalizeLineBackground } from '@shared/presets/style/textBars';
import type { CSSProperties, PointerEvent } from 'react';
import { TEXT_CONTENT_SELECTOR } from '@/utils/drawing/text/measureText';
import {
  columnStyle,
  type Typeface,
  textEffectStyle,
  typefaceStyle,
  wordBreakStyle,
} from '@/utils/drawing/text/textStyle';
import { placeCaretNear } from '../editing/caret';
import { InPlaceField } from '../editing/InPlaceField';
import { barStyle, TextBars } from './TextBars';
import { Words } from './Words';

type TextLook = Typeface &
  OutlineFields &
  Pick<PresetNode, 'fill' | 'align' | 'verticalAlign' | 'shadow' | 'lineBackground' | 'textType'>;

export interface TextNodeViewProps extends TextLook {
  text: string;
  x?: number;
  y?: number;
  width: number;
  height: number;
  columns?: number;
  editable?: boolean;
  /** An editable text is being edited while it is selected. */
  isSelected?: boolean;
  /** Bold and italic are applied with the keyboard and stored as marks. */
  emphasisEditing?: boolean;
  nodeId?: string;
  onTextChange?(nodeId: string, text: string): void;
  onEditEnd?(nodeId: string): void;
}

/**
 * One table serves both axes. Values it lacks, such as 'middle', get 'center' from the fallback in
 * boxStyle.
 */
const FLEX_PLACEMENT: Record<string, string> = {
  left: 'flex-start',
  top: 'flex-start',
  right: 'flex-end',
  bottom: 'flex-end',
};

const EDITABLE_CLASSES = 'pointer-events-auto cursor-text transition-colors duration-150 hover:bg-white/5';
const EDITING_CLASSES =
  'pointer-events-auto cursor-text rounded-sm bg-accent/10 outline-2 outline-accent/80 outline-offset-4';

/**
 * The column direction makes alignItems the horizontal placement and justifyContent the vertical
 * one. The helper styles are spread last, so a property set by them wins over one set above. A
 * fill without a gradient display color is used as it is, and a missing one becomes white.
 */
function boxStyle(props: TextNodeViewProps): CSSProperties {
  const { x = 0, y = 0, width, height, fill, align = 'center', verticalAlign = 'middle' } = props;

  return {
    position: 'absolute',
    left: x,
    top: y,
    width,
    height,
    display: 'flex',
    flexDirection: 'column',
    alignItems: FLEX_PLACEMENT[align] ?? 'center',
    justifyContent: FLEX_PLACEMENT[verticalAlign] ?? 'center',
    textAlign: align,
    color: gradientDisplayColor(fill) ?? fill ?? '#FFFFFF',
    ...typefaceStyle(props),
    ...textWrapStyle(props.textType),
    ...wordBreakStyle(props.text),
    ...textEffectStyle(props),
  };
}

function DisplayedText({ text, fontWeight, lineBackground, width, columns = 1 }: TextNodeViewProps) {
  const bars = normalizeLineBackground(lineBackground);

  // Bars take precedence over columns: TextBars is not given the column count, so a text with bars
  // is displayed in one flow.
  if (bars.isEnabled) return <TextBars bars={bars} boxWidth={width} text={text} fontWeight={fontWeight} />;

  const words = <Words text={text} fontWeight={fontWeight} />;
  // The flex box would shrink this element to its words, so it needs the full width for the
  // columns to divide.
  return columns > 1 ? <div style={{ width: '100%', ...columnStyle(columns) }}>{words}</div> : words;
}

/**
 * The field shows bars as a single style around the whole text, without the separate layer used
 * for display. Without a nodeId both callbacks do nothing, so edits are not reported to anyone.
 */
function EditedText({
  text,
  emphasisEditing = false,
  lineBackground,
  fontWeight,
  columns = 1,
  nodeId,
  onTextChange,
  onEditEnd,
}: TextNodeViewProps) {
  const bars = normalizeLineBackground(lineBackground);
  // Keeps an emptied field one line high and a little wide; otherwise it would collapse and leave
  // nothing to aim at.
  const plainField = { display: 'block', minHeight: '1lh', minWidth: '0.2em' };

  return (
    <div
      style={{
        flexShrink: 0,
        maxWidth: '100%',
        ...(columns > 1 && { width: '100%', ...columnStyle(columns) }),
      }}
    >
      <InPlaceField
        text={text}
        emphasisEditing={emphasisEditing}
        fontWeight={fontWeight}
        style={bars.isEnabled ? barStyle(bars) : plainField}
        onCommit={(edited) => nodeId !== undefined && onTextChange?.(nodeId, edited)}
        onLeave={() => nodeId !== undefined && onEditEnd?.(nodeId)}
      />
    </div>
  );
}

/** A press beside the words keeps the editing going, instead of ending it by taking the focus away. */
function keepEditing(event: PointerEvent<HTMLElement>): void {
  const field = event.currentTarget.querySelector<HTMLElement>(TEXT_CONTENT_SELECTOR);
  // A press on the words themselves is left to the browser, which places the caret. The path lists
  // the ancestors of the pressed element too, so a press on a bold span within the field also
  // counts as inside.
  if (!field || event.nativeEvent.composedPath().includes(field)) return;

  event.preventDefault();
  placeCaretNear(field, event.clientX, event.clientY);
}

/** Draws one text box, at the size it is given, wherever a design is shown or edited. */
export function TextNodeView(props: TextNodeViewProps) {
  const { text, editable = false, isSelected = false } = props;

  if (editable && isSelected) {
    return (
      <div data-text-element className={EDITING_CLASSES} style={boxStyle(props)} onPointerDown={keepEditing}>
        <EditedText {...props} />
      </div>
    );
  }
  // A blank text is left out when read only, and so draws no bar for its spaces either. An
  // editable one keeps its box, so that it can still be hovered and pressed.
  if (!editable && text.trim() === '') return null;

  return (
    <div data-text-element className={editable ? EDITABLE_CLASSES : undefined} style={boxStyle(props)}>
      <DisplayedText {...props} />
    </div>
  );
}
