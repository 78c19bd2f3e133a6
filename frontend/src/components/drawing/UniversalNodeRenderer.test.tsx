/*
 * Renders nodes into a test DOM and checks which boxes come out, in what order and with what
 * inline styles, then checks which string a text node shows for its role. The drawing tests go
 * through one helper that returns the node boxes in document order, so a position in the array
 * stands for the stacking order. The role tests call the resolver directly, with no content, flat
 * fields or a slide document.
 */
import type { PresetNode } from '@shared/presets/node';
import type { SlideContent } from '@shared/timeline/slideContent';
import { render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { resolveRoleText } from '@/utils/drawing/text/roleText';
import { UniversalNodeRenderer, type UniversalNodeRendererProps } from './UniversalNodeRenderer';

const node = (id: string, fields: Partial<PresetNode> = {}): PresetNode => ({
  id,
  type: 'shape',
  x: 0,
  y: 0,
  width: 400,
  height: 200,
  ...fields,
});

function draw(props: UniversalNodeRendererProps): HTMLElement[] {
  // Without `emitNodeIds` the boxes carry no id attribute, and the query below would find nothing.
  const { container } = render(<UniversalNodeRenderer emitNodeIds {...props} />);
  return [...container.querySelectorAll<HTMLElement>('[data-node-id]')];
}

test('draws the visible nodes in stacking order, and keeps hidden ones in place to fade', () => {
  const boxes = draw({
    nodes: [
      node('top', { zIndex: 2 }),
      node('first'),
      node('second'),
      node('off', { visible: false }),
      node('background'),
      node('words', { type: 'text' }),
    ],
    excludeNodeIds: ['background'],
    excludeTypes: ['text'],
    hiddenNodeIds: ['second'],
  });

  // The two nodes without a `zIndex` keep their list order and come before `top`. The invisible
  // node, the excluded id and the excluded type have no box at all.
  expect(boxes.map(({ dataset, style }) => [dataset.nodeId, style.opacity])).toEqual([
    ['first', '1'],
    ['second', '0'],
    ['top', '1'],
  ]);
  expect(boxes[1]?.style.transition).toContain('opacity 300ms');
});

test('a picture takes a quarter turn inside its box, and any other angle with its box', () => {
  const [quarter, slanted] = draw({
    nodes: [90, 15].map((rotation) => node(`${rotation}`, { type: 'image', src: 'a.png', rotation })),
  });

  // The box keeps its 400 by 200 and stays upright. The picture gets the sides swapped, 200 by
  // 400, so that it fills the box once it is turned.
  expect(quarter?.style.transform).toBe('');
  expect(quarter?.querySelector('img')?.style).toMatchObject({
    width: '200px',
    height: '400px',
    transform: 'rotate(90deg)',
  });
  expect(slanted?.style.transform).toBe('rotate(15deg)');
  expect(slanted?.querySelector('img')?.style.transform).toBe('');
});

test('a thumbnail has no video elements, and does not wait for a video without a poster', () => {
  const onResourceLoad = vi.fn();
  const nodes = [
    node('blank', { videoSrc: 'a.mp4' }),
    node('poster', { videoSrc: 'a.mp4', poster: 'a.webp' }),
  ];
  const boxes = draw({ nodes, videoMode: 'thumbnail', onResourceLoad });

  expect(boxes.map((box) => box.firstElementChild?.getAttribute('data-thumbnail-video'))).toEqual([
    'blank',
    'true',
  ]);
  // The one call comes from the blank box, which reports itself loaded as it mounts; a poster
  // reports only with the load event of its image.
  expect(onResourceLoad).toHaveBeenCalledOnce();
});

const DOCUMENT: SlideContent = {
  contentType: 'song',
  sourceKind: 'song',
  layoutIntent: 'lyrics',
  sourceSlideId: 's',
  primaryText: 'one',
  lyricLines: ['one', 'two'],
  title: 'Field',
  slots: { heading: ' ' },
};

test.each([
  [{ role: 'verse-version' }, undefined, 'KJV'],
  [{ role: 'verse-version', text: '' }, undefined, ''],
  [{ role: 'verse-address' }, { address: '', reference: 'John 1:1' }, ''],
  [{ textType: 'song-title' }, { title: 'Flat' }, 'Flat'],
  [{ role: 'slide-notes', text: 'own' }, { text: 'secret' }, ''],
  [{ role: 'song-title' }, DOCUMENT, 'Field'],
  [{ role: 'song-lyric-line-2' }, DOCUMENT, 'two'],
  [{ role: 'song-copyright', text: 'own' }, DOCUMENT, ''],
  [{ role: 'plain-text', text: 'own' }, DOCUMENT, 'own'],
] satisfies [...Parameters<typeof resolveRoleText>, string][])(
  'case %#: %j shows the text of its role',
  (textNode, content, text) => {
    expect(resolveRoleText(textNode, content)).toBe(text);
  },
);
