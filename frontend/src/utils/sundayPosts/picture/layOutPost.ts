/*
 * Works in two steps on one shared drawing. layOutPost settles the words first, since their
 * geometry and box shape the layout of all the rest, and measures the label and footer lines for
 * it. planPostLift then takes that drawing, narrows each single line to the width its text really
 * needs, and groups the texts into blocks to be shaded together or apart. Sizes and boxes are in
 * pixels of the picture.
 */
import type { Box, TextAlign } from '@shared/presets/node';
import { lineWidth } from './letters';
import { evenMap, luminanceOf } from './lumaMap';
import { type LiftPlan, planTextLift } from './planTextLift';
import {
  ACCENT_RULE,
  CHURCH_NAME_PX,
  LABEL_PX,
  layoutPostBoxes,
  type PostLayout,
  REFERENCE_PX,
} from './postLayout';
import { type Face, LETTERING_LOOKS, POST_SIZES } from './postPicture';
import type { PostTemplateInput } from './postTemplate';
import { POST_FRAME_LABELS } from './postWords';
import { AUTO_LIFT } from './textLift';
import { pointsBlockOf, wordsAlignOf, wordsGeometryOf, wordsPxOf } from './wordsFit';
import type { WordsGeometry } from './wordsGeometry';
import { wordsBoxOf } from './wordsPlace';

// Where everything on one picture stands, and how much shade its texts need there.

export const CANVAS_COLOUR = '#141414';
/** Blocks nearer to each other than this, in sizes of the words, share one shade. */
const SHARED_SHADE_GAP = 1.5;

export interface PostDrawing {
  input: PostTemplateInput;
  geometry: WordsGeometry;
  layout: PostLayout;
  /** Null until there are words. */
  wordsBox: Box | null;
  /**
   * Undefined when the geometry has no frame.
   */
  label: string | undefined;
  align: TextAlign;
}

/**
 * The footer needs the room of its widest line, and beside a reference at least that of the accent
 * rule. With no text to show it needs none, not even for the rule.
 */
function footerNeedOf({ reference, churchName, churchNameLine }: PostTemplateInput, geometry: WordsGeometry) {
  const look = LETTERING_LOOKS[geometry.look];
  const need = Math.max(
    geometry.referenceLine ? lineWidth(reference, REFERENCE_PX, look.reference) : 0,
    churchNameLine ? lineWidth(churchName, CHURCH_NAME_PX, look.churchName) : 0,
  );
  return need > 0 && geometry.referenceLine ? Math.max(need, ACCENT_RULE.width) : need;
}

export function layOutPost(input: PostTemplateInput): PostDrawing {
  const { placement } = input;
  // Words that come with a placement go before those of the input.
  const words = placement?.words ?? input.words ?? '';
  const geometry = wordsGeometryOf({ ...input, logoCorner: input.logo?.corner ?? null }, words);
  // Words of nothing but spaces count as none, so they get no box.
  const wordsBox = words.trim() ? wordsBoxOf(geometry, placement?.at) : null;
  const look = LETTERING_LOOKS[geometry.look];
  const align = wordsAlignOf(geometry);
  const label = geometry.frame && POST_FRAME_LABELS[geometry.frame];

  const layout = layoutPostBoxes({
    ...geometry,
    align,
    churchNameLineHeight: look.churchName.lineHeight,
    referenceLineHeight: look.reference.lineHeight,
    label: label !== undefined,
    labelNeed: lineWidth(label, LABEL_PX, look.reference),
    footerNeed: footerNeedOf(input, geometry),
    points: pointsBlockOf(geometry),
    wordsBox,
  });
  return { input, geometry, layout, wordsBox, label, align };
}

/** The part of its box that one line of text takes. */
function lineIn(box: Box, align: TextAlign, need: number): Box {
  // A need of 300 in a box 1000 wide at x 40 leaves 700 spare: centred, the line starts at 390,
  // and aligned right at 740. A line that is too long is held to its box, so the spare room is
  // never negative.
  const width = Math.min(box.width, need);
  const spare = box.width - width;
  return { ...box, width, x: box.x + { left: 0, center: spare / 2, right: spare }[align] };
}

/**
 * Needs at least one box, since the smallest of none is Infinity. Its callers see to that.
 */
function boundsOf(boxes: readonly Box[]): Box {
  const x = Math.min(...boxes.map((box) => box.x));
  const y = Math.min(...boxes.map((box) => box.y));
  const right = Math.max(...boxes.map((box) => box.x + box.width));
  const bottom = Math.max(...boxes.map((box) => box.y + box.height));
  return { x, y, width: right - x, height: bottom - y };
}

/** A picture without a photo is dark already, so only dark letters need a shade there. */
export function planPostLift({
  input,
  geometry,
  layout,
  wordsBox,
  label,
  align,
}: PostDrawing): LiftPlan | null {
  const { background, wordsColour, lift = AUTO_LIFT } = input;
  // Everything after this has a photo or charcoal letters, and the latter may stand on the bare
  // canvas.
  if (!background && wordsColour !== 'charcoal') return null;

  const look = LETTERING_LOOKS[geometry.look];
  const wordsPx = wordsPxOf(geometry);
  // Gives a list of one or none, so that a text without a box simply drops out when spread.
  const lineOf = (box: Box | null, text: string | undefined, size: number, face: Face) =>
    box ? [{ ...lineIn(box, align, lineWidth(text, size, face)), role: 'secondary' as const }] : [];

  const words = wordsBox ?? layout.words;
  const labelLine = lineOf(layout.label, label, LABEL_PX, look.reference);
  const points = layout.points ? [{ ...layout.points, role: 'words' as const }] : [];
  const footerLines = [
    ...points,
    ...lineOf(layout.reference, input.reference, REFERENCE_PX, look.reference),
    ...lineOf(layout.churchName, input.churchName, CHURCH_NAME_PX, look.churchName),
  ];

  const upper = boundsOf([words, ...labelLine]);
  // The accent rule only widens a block that has texts; alone it asks for no shade.
  const lower =
    footerLines.length > 0 && boundsOf([...footerLines, ...(layout.accentRule ? [layout.accentRule] : [])]);
  // With words of 80 pixels the limit is 120: a gap of 100 makes one block, a gap of 150 two.
  // Blocks that overlap have a negative gap and count as near.
  const isNear = lower && lower.y - (upper.y + upper.height) <= SHARED_SHADE_GAP * wordsPx;

  // Lines are the texts themselves, and blocks the areas that get a shade together. Without a
  // photo, an even map in the brightness of the canvas takes its place.
  return planTextLift({
    canvas: POST_SIZES[geometry.size],
    lines: [{ ...words, role: 'words' }, ...labelLine, ...footerLines],
    blocks: !lower ? [upper] : isNear ? [boundsOf([upper, lower])] : [upper, lower],
    wordsPx,
    luma: background ? background.luma : evenMap(luminanceOf(CANVAS_COLOUR)),
    light: background?.light,
    colour: wordsColour,
    lift,
  });
}
