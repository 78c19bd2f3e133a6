/*
 * Turns the input for one picture into a template of nodes, and reports the lift beside it. The
 * drawing comes first, because the lift plan, the colours and the halo are worked out from it.
 * Nodes are then built with boxes in pixels, from the backdrop up to the texts. Only the last step
 * turns those boxes into fractions of the canvas and makes the ids.
 */
import { boxToFractions } from '@shared/presets/canvas';
import type { Box, PresetNode } from '@shared/presets/node';
import { CANVAS_COLOUR, layOutPost, type PostDrawing, planPostLift } from './layOutPost';
import { falloffOf, GRADIENT_RADIUS, type LiftScrim } from './liftScrim';
import { type Halo, type LiftPlan, liftAmountOf, liftHalo, textColoursOf } from './planTextLift';
import { CHURCH_NAME_PX, LABEL_PX, REFERENCE_PX } from './postLayout';
import { type Face, LETTERING_LOOKS, POST_SIZES, POST_TEXT_ROLE } from './postPicture';
import { type PostTemplate, type PostTemplateInput, postTemplateId } from './postTemplate';
import { AUTO_LIFT } from './textLift';
import { pointsBlockOf, wordsFaceOf, wordsPxOf } from './wordsFit';

const ACCENT_RULE_OPACITY = 0.85;

/** With its box in pixels of the picture. */
type PixelNode = Partial<PresetNode> & Pick<PresetNode, 'type'> & { suffix: string; box: Box };

/**
 * The fill is a plain colour or, for a scrim, a gradient written as JSON.
 */
function shape(suffix: string, box: Box, fill: string, opacity: number, zIndex: number): PixelNode {
  return { suffix, type: 'shape', shapeType: 'rectangle', box, fill, opacity, zIndex };
}

/**
 * The stops hold only the falloff, and the peak becomes the opacity of the node. A stop of
 * strength 0.5 under a peak of 0.6 therefore shades by 0.3.
 */
function scrimNode(scrim: LiftScrim, { fill, peak }: LiftPlan, index: number): PixelNode {
  const channel = fill === '#000000' ? 0 : 255;
  const stops = falloffOf(scrim).map(({ radius, strength }) => ({
    color: `rgba(${channel},${channel},${channel},${strength})`,
    position: Math.round(radius * GRADIENT_RADIUS * 100) / 100,
  }));
  // A gradient's ellipse goes through the corners of its box.
  const scale = Math.SQRT2 / (GRADIENT_RADIUS / 100);
  // Say GRADIENT_RADIUS is 70: the width is rx × √2 / 0.7, the ellipse through the corners has a
  // radius of rx / 0.7, and 70% of that is rx again. So the falloff ends where the scrim was
  // planned to end.
  const width = scrim.rx * scale;
  const height = scrim.ry * scale;
  const box = { x: scrim.cx - width / 2, y: scrim.cy - height / 2, width, height };
  return shape(
    `lift-${index}`,
    box,
    JSON.stringify({ type: 'radial', direction: 'radial-center', stops }),
    peak,
    1,
  );
}

/**
 * The flat shade and the scrims share one zIndex, above the photo. Without a photo there is no
 * image node, and without a plan no shade.
 */
function backdropNodes({ input, geometry }: PostDrawing, lift: LiftPlan | null): PixelNode[] {
  const whole = { x: 0, y: 0, ...POST_SIZES[geometry.size] };
  return [
    ...(input.background
      ? [
          {
            suffix: 'background',
            type: 'image',
            box: whole,
            src: input.background.src,
            fit: 'cover',
            zIndex: 0,
          } as const,
        ]
      : []),
    ...(lift?.flat ? [shape('shade', whole, lift.flat.fill, lift.flat.opacity, 1)] : []),
    ...(lift?.scrims.map((scrim, index) => scrimNode(scrim, lift, index)) ?? []),
  ];
}

function textNodes(
  drawing: PostDrawing,
  halo: Halo | null,
  colours: ReturnType<typeof textColoursOf>,
): PixelNode[] {
  const { geometry, layout, wordsBox, label, align } = drawing;
  const look = LETTERING_LOOKS[geometry.look];
  const points = pointsBlockOf(geometry);

  const text = (
    suffix: string,
    box: Box | null,
    face: Face,
    fontSize: number,
    details: Partial<PresetNode>,
  ): PixelNode[] => {
    // A text without a box gets no node at all, which is how the layout leaves out a reference, a
    // label or points.
    if (!box) return [];
    // The blur is in parts of the font size, so one halo suits all the texts: a blur of 0.1 gives
    // a radius of 8 at 80 pixels and 3 at 30. With no offset it spreads evenly to all sides.
    const shadow = halo && {
      color: halo.colour,
      opacity: halo.opacity,
      radius: Math.round(halo.blur * fontSize),
      offset: { x: 0, y: 0 },
    };
    // The details are spread last, so that a caller can replace the fill, the vertical alignment
    // and the empty text set here.
    return [
      {
        suffix,
        type: 'text',
        box,
        ...face,
        fontSize,
        fontStyle: 'normal',
        fill: colours.secondary,
        align,
        verticalAlign: 'middle',
        resizeMode: 'fixed',
        text: '',
        ...(shadow && { shadow }),
        zIndex: 4,
        ...details,
      },
    ];
  };

  // Words, reference and church name keep an empty text and are known by their role, while the
  // label and the points carry their text. Until there are words, their node takes the box of the
  // layout and follows the position of the geometry; after that it stands at the bottom of its own
  // box.
  return [
    ...text('words', wordsBox ?? layout.words, wordsFaceOf(geometry), wordsPxOf(geometry), {
      role: POST_TEXT_ROLE.words,
      fill: colours.words,
      verticalAlign: wordsBox ? 'bottom' : geometry.position,
    }),
    ...text('reference', layout.reference, look.reference, REFERENCE_PX, { role: POST_TEXT_ROLE.reference }),
    ...text('church-name', layout.churchName, look.churchName, CHURCH_NAME_PX, {
      role: POST_TEXT_ROLE.churchName,
      verticalAlign: 'bottom',
    }),
    ...text('label', label ? layout.label : null, look.reference, LABEL_PX, {
      role: 'slide-title',
      text: label,
    }),
    ...text('points', layout.points, wordsFaceOf(geometry), points?.fontPx ?? 0, {
      role: 'slide-text',
      text: points?.text,
      fill: colours.words,
    }),
  ];
}

/** The design of one picture, and how much shade it has: as the amount that a church would choose to get it. */
export function buildPostTemplateAndLift(input: PostTemplateInput): {
  template: PostTemplate;
  lift: { amount: number; isReadable: boolean };
} {
  const drawing = layOutPost(input);
  const { geometry, layout } = drawing;
  const plan = planPostLift(drawing);
  // There is no plan for a picture without a photo unless its letters are charcoal, so the tone
  // falls back to light.
  const tone = plan?.tone ?? 'light';
  const colours = textColoursOf(tone, input.wordsColour);
  const halo = plan ? plan.halo : liftHalo(tone, input.lift ?? AUTO_LIFT);

  const id = postTemplateId(input);
  const canvasSize = POST_SIZES[input.size];
  // The zIndex runs from 0 for the photo through 1 for shades, 2 for the rule and 3 for the logo
  // to 4 for texts.
  const pixelNodes: PixelNode[] = [
    ...backdropNodes(drawing, plan),
    ...(layout.accentRule ? [shape('rule', layout.accentRule, colours.words, ACCENT_RULE_OPACITY, 2)] : []),
    ...(layout.logo && input.logo
      ? [
          {
            suffix: 'logo',
            type: 'image',
            box: layout.logo,
            src: input.logo.src,
            fit: 'contain',
            zIndex: 3,
          } as const,
        ]
      : []),
    ...textNodes(drawing, halo, colours),
  ];
  // The suffix and the pixel box stay behind here. Suffixes must differ within a picture, since
  // they alone tell its node ids apart.
  const nodes = pixelNodes.map(({ suffix, box, ...node }) => ({
    ...node,
    id: `${id}-${suffix}`,
    ...boxToFractions(box, canvasSize),
  }));

  // Without a plan nothing is shaded, which counts as an amount of 0 and as readable.
  return {
    template: {
      data: { id, name: id, version: '1.0', canvasBackground: CANVAS_COLOUR, canvasSize, nodes },
      geometry,
    },
    lift: plan
      ? { amount: liftAmountOf(plan), isReadable: plan.isReadable }
      : { amount: 0, isReadable: true },
  };
}
