/*
 * Runs a small design through the converter and compares the resulting layers with pixel values
 * worked out by hand, then checks separately how video addresses become load paths. The design
 * mixes kept and dropped nodes with out-of-order zIndex values, so one frame covers sorting,
 * clamping, recolouring and the defaults.
 */
import { validateFrame } from '@shared/engineFeed/engineFrame';
import { svgToDataUrl } from '@shared/svg/svgDataUrl';
import { expect, test } from 'vitest';
import { convertKonvaPresetToFrame, resolveVideoPath } from './frameConverter';

test('layers come in stacking order with the text last, and what cannot show is left out', () => {
  const frame = convertKonvaPresetToFrame(
    {
      canvasBackground: 'transparent',
      nodes: [
        {
          type: 'text',
          text: 'Amen',
          x: 0.25,
          width: 0.5,
          height: 0.5,
          fontSize: 40,
          scaleY: 1.5,
          zIndex: -1,
        },
        { type: 'shape', x: 0.9, width: 0.2, zIndex: 3 },
        { type: 'video', videoSrc: 'media://clip.mp4', x: 0.5 },
        { type: 'image', src: svgToDataUrl('<svg fill="red"/>'), svgColorMap: { red: 'blue' }, zIndex: 1 },
        { type: 'video', videoSrc: 'blob:1' },
        { type: 'shape', visible: false },
      ],
    },
    'frame-1',
  );

  expect(validateFrame(frame).ok).toBe(true);
  // On the 1920 by 1080 canvas the shape would start at 1728, but its width of 384 pulls it back
  // to 1536. The text box spans 480 to 1440, so its centre is 960; its height of 540 and font size
  // of 40 grow by 1.5 to 810 and 60. The blob video and the hidden shape are gone.
  expect(frame.layers).toMatchObject([
    { type: 'BACKGROUND', color: '#000000' },
    { type: 'VIDEO', relPath: 'clip.mp4', x: 960, width: 1920, height: 1080, loopVideo: true },
    { type: 'IMAGE', src: svgToDataUrl('<svg fill="blue"/>') },
    { type: 'SHAPE', x: 1536, width: 384 },
    {
      type: 'TEXT',
      runs: [{ content: 'Amen', style: { fontSize: 60 }, layout: { x: 960, y: 270, maxHeight: 810 } }],
    },
  ]);
});

// The third path stays whole because "media-library" is not a folder named exactly "media".
test.each([
  ['file:///data/library/media/a.mp4', 'library/media/a.mp4'],
  ['file://C:\\data\\media\\a.mp4', 'media/a.mp4'],
  ['/data/media-library/1/original.mp4', '/data/media-library/1/original.mp4'],
  ['https://example.org/media/a.mp4', 'https://example.org/media/a.mp4'],
])('the video at %s is loaded as %s', (source, path) => {
  expect(resolveVideoPath(source)).toBe(path);
});
