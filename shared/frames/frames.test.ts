/*
 * Exercises the frame rules on small hand-built slides: which node serves as background, which
 * boxes count as empty, when ids and digests differ, how a transition sorts nodes, and where a
 * canvas lands on a screen. Two builders supply full-canvas nodes and minimal frames. The cases
 * share four sample nodes and vary them through spreads instead of changing them, so no case
 * affects another.
 */
import { describe, expect, test } from 'vitest';
import type { PresetNode } from '../presets/node';
import { backgroundKeyOf, MEDIA_SLIDE_NODE_ID, splitAtBackground } from './backgroundNode';
import { emptyBoxesOf } from './emptyBoxes';
import { frameIdOf, frameLayerDigest } from './frameDigest';
import type { LayerType } from './layerType';
import type { OutputFrame } from './outputFrame';
import { placeCanvas } from './scaleMode';
import { planFrameTransition } from './transitionPlan';

/**
 * The overrides are spread last, so a node covers the whole canvas unless a case passes its own
 * size or position.
 */
const node = (id: string, type: PresetNode['type'], fields?: Partial<PresetNode>): PresetNode => ({
  id,
  type,
  x: 0,
  y: 0,
  width: 1,
  height: 1,
  ...fields,
});

const frame = (...nodes: PresetNode[]): OutputFrame => ({
  frameId: 'frame',
  output: 'MAIN',
  ts: 0,
  layers: [],
  nodes,
  present: { vsync: false, targetFps: 60, transition: null },
});

const colour = node('colour', 'shape', { fill: '#123456' });
const video = node('video', 'video', { videoSrc: 'waves.mp4', zIndex: 1 });
/**
 * The width of 0.1 keeps it from covering the canvas, which rules it out as a background.
 */
const logo = node('logo', 'image', { src: 'logo.png', width: 0.1, zIndex: 2 });
const words = node('words', 'text', { text: 'Amazing grace', zIndex: 3 });

describe('the background node', () => {
  // After the name come the nodes, the expected background id and the expected ids above it in
  // paint order. What lies beneath is not compared: in the first row the colour sorts under the
  // video and appears in neither column.
  test.each([
    ['a video over a colour', [words, video, colour], 'video', ['words']],
    ['a video tried over another', [video, { ...video, id: 'newer', zIndex: 2 }, words], 'newer', ['words']],
    ['a colour alone', [colour, logo], 'colour', ['logo']],
    ['a cover above a logo stays in the gate', [logo, { ...video, zIndex: 9 }], undefined, ['logo', 'video']],
    [
      'a photo under a shape that blends with it',
      [colour, { ...words, blendMode: 'multiply' }],
      undefined,
      ['colour', 'words'],
    ],
    ['a hidden cover', [{ ...video, visible: false }, words], undefined, ['words']],
  ])('%s', (_name, nodes, background, above) => {
    const split = splitAtBackground(nodes);
    // A missing background is null, which the optional chaining turns into the undefined of the
    // table.
    expect([split.background?.id, split.above.map(({ id }) => id)]).toEqual([background, above]);
  });

  test('is one background across designs, but not the same as its file shown as a slide', () => {
    // Both keys are `background:waves.mp4`, since neither id nor opacity enters them. The reserved
    // id changes the prefix to `slide`.
    expect(backgroundKeyOf({ ...video, id: 'other', opacity: 0.5 })).toBe(backgroundKeyOf(video));
    expect(backgroundKeyOf({ ...video, id: MEDIA_SLIDE_NODE_ID })).not.toBe(backgroundKeyOf(video));
  });
});

test.each<[string, Partial<PresetNode>, LayerType[], string[]]>([
  ['stay with their words', {}, [], []],
  ['go with words that are cleared', {}, ['text'], ['band', 'copy']],
  ['go on a blank slide', { visible: false }, [], ['band', 'copy']],
])('the boxes of a lower third %s', (_name, fields, cleared, empty) => {
  const band = node('band', 'shape', { y: 0.7, height: 0.3 });
  // The spread order matters: the band's position and size replace the video's, then id and type
  // are set again. Its streamBackgroundKind is what makes this video count as a box.
  const copy = {
    ...video,
    ...band,
    id: 'copy',
    type: 'video' as const,
    streamBackgroundKind: 'clone-main' as const,
  };

  // The colour is a shape too but fills the canvas, and the logo is no box, so neither may turn up
  // here.
  expect([...emptyBoxesOf([colour, band, copy, logo, { ...words, ...fields }], new Set(cleared))]).toEqual(
    empty,
  );
  expect(emptyBoxesOf([band], new Set(['text'])).size, 'without any texts').toBe(0);
});

test('new words change the frame id but not the digest', () => {
  const before = frame(video, words);
  const after = frame(video, { ...words, text: 'How sweet' });

  // The second frame is built afresh, so equal ids must come from equal content and not from a
  // shared object.
  expect(frameIdOf('slide', before)).toBe(frameIdOf('slide', frame(video, words)));
  expect(frameIdOf('slide', after)).not.toBe(frameIdOf('slide', before));
  // Text nodes add no entry to the digest, while the logo in place of the video does change it.
  expect(frameLayerDigest(after)).toBe(frameLayerDigest(before));
  expect(frameLayerDigest(frame(logo, words))).not.toBe(frameLayerDigest(before));
});

test('a transition plan sorts every node but the background', () => {
  const bar = node('bar', 'shape', { height: 0.2, zIndex: 2 });
  const from = frame(video, logo, bar, words, node('gone', 'text'));
  // The explicit opacity of 1 equals the default, so the logo stays stable. The words are the same
  // object in both frames and still count as changed, because text is never treated as stable.
  const to = frame(
    video,
    { ...logo, opacity: 1 },
    { ...bar, y: 0.5 },
    words,
    node('new', 'text', { zIndex: 4 }),
  );

  expect(planFrameTransition(from, to)).toMatchObject({
    bgNodeId: 'video',
    stableNodeIds: ['logo'],
    changedNodeIds: ['bar', 'words'],
    enteringNodeIds: ['new'],
    exitingNodeIds: ['gone'],
  });
});

// The width ratio is 1 and the height ratio 4/3. Fit takes the smaller, leaving (1200 - 900) / 2 =
// 150 above; fill takes the larger and overflows sideways.
test.each([
  ['fit', { left: 0, top: 150, scaleX: 1 }],
  ['fill', { top: 0, scaleX: 4 / 3 }],
  ['stretch', { left: 0, top: 0, scaleX: 1, scaleY: 4 / 3 }],
] as const)('places a wide canvas on a 4:3 screen with %s', (mode, placement) => {
  expect(placeCanvas({ width: 1600, height: 900 }, { width: 1600, height: 1200 }, mode)).toMatchObject(
    placement,
  );
});
