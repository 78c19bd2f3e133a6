/*
 * Runs the editor commands against the real store and reads the outcome back through its
 * selectors. A test that needs a design opens one first, selects or names nodes, calls commands
 * and then checks positions, stacking or history. Many commands act on the selection and the
 * active layout, so the order of the calls within a test matters.
 */
import { sortNodesByZIndex } from '@shared/presets/stacking';
import { textNode } from '@shared/presets/testing/presetOf';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { currentNodes, findNode, selectedNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { layoutNodePool } from '@/utils/editor/document/links';
import { streamBackgroundOf } from '@/utils/editor/document/streamBackground';
import { openDesign, shape } from '../testing/openDesign';
import {
  alignSelection,
  bringForward,
  bringToFront,
  distributeSelection,
  groupSelection,
  layerOrderActions,
  nudgeSelection,
  sendBackward,
  sendToBack,
} from './arrangeCommands';
import { copyNodes, cutNodes, paste, readPastedData } from './clipboardCommands';
import { redo, undo } from './historyCommands';
import { bringOverNode } from './linkCommands';
import { addNodes, addText, deleteNodes, duplicateNodes, updateNode } from './nodeCommands';
import { selectNeighbour, selectNodes, setActiveLayout } from './selectionCommands';
import { setBackgroundType, setCloneSettings } from './streamBackgroundCommands';

const photo = (id: string) => shape(id, { type: 'image', src: `${id}.jpg` });
/**
 * Ids from bottom to top, so the last one is drawn in front.
 */
const stack = () =>
  sortNodesByZIndex(currentNodes())
    .map(({ id }) => id)
    .join(' ');
const history = () => useEditorStore.getState().history;

describe('history', () => {
  // Only the date is faked, as `commitLayouts` stamps each step with `Date.now()`. Real timers go
  // on running for whatever `openDesign` awaits.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));
  afterEach(() => void vi.useRealTimers());

  // Steps 400 ms apart merge although the whole run lasts 24 seconds, so the time counts from the
  // last change, not the first. At 600 ms each press is a step, and the history keeps 50 of the
  // 60.
  it.each([
    [400, 1],
    [600, 50],
  ])('makes of 60 nudges %i ms apart %i steps', async (gap, steps) => {
    await openDesign(shape('box'));
    selectNodes(['box']);

    for (let press = 0; press < 60; press++) {
      vi.advanceTimersByTime(gap);
      nudgeSelection({ x: 1, y: 0 });
    }
    expect(history().undo).toHaveLength(steps);
  });

  it('returns to the layout of the change, and keeps redo until something really changes', async () => {
    await openDesign(shape('box'));
    updateNode('box', { x: 0.5 });
    // `findNode` looks on the active layout, so finding the box after the undo shows that the
    // editor has gone back to where it was changed.
    setActiveLayout('song-title');
    undo();
    expect(findNode('box')?.x).toBe(0.1);

    // The box is at 0.1 already, so `updateNodes` commits nothing and the redo step survives. The
    // change to 0.3 further down is real and empties redo.
    updateNode('box', { x: 0.1 });
    redo();
    undo();
    expect(history().redo).toHaveLength(1);
    updateNode('box', { x: 0.3 });
    expect(history()).toMatchObject({ undo: [expect.anything()], redo: [] });
  });
});

describe('stacking', () => {
  // The three shapes share one z-index, so the commands must turn a tie into a definite order,
  // starting from photo a b c.
  it.each([
    ['forward as a block', bringForward, ['a', 'b'], 'photo c a b'],
    ['a picture not past the design', bringForward, ['photo'], 'photo a b c'],
    ['backward not behind a picture', sendBackward, ['a', 'c'], 'photo a c b'],
    ['to the front in the order selected', bringToFront, ['b', 'a'], 'photo c b a'],
    ['to the back, above the picture', sendToBack, ['c'], 'photo c a b'],
  ])('moves %s', async (_, command, selection, expected) => {
    await openDesign(
      photo('photo'),
      shape('a', { zIndex: 5 }),
      shape('b', { zIndex: 5 }),
      shape('c', { zIndex: 5 }),
    );
    selectNodes(selection);
    command();

    expect(stack()).toBe(expected);
  });

  it('takes a shape as large as the canvas from in front of the words, and a colour added behind them stays', async () => {
    const cover = { x: 0, y: 0, width: 1, height: 1 };
    await openDesign(textNode('song-lyrics', { zIndex: 4 }), shape('cover', { ...cover, zIndex: 5 }));
    // A shape that covers the canvas counts as backdrop: it may go behind the words, but bringing
    // one to the front stops below them.
    selectNodes(['cover']);
    sendToBack();
    expect(stack()).toBe('cover song-lyrics');

    addNodes([shape('color', { ...cover, zIndex: 0 })]);
    selectNodes(['color']);
    bringToFront();
    expect(stack()).toBe('cover color song-lyrics');
  });

  it('offers only what changes the order', async () => {
    await openDesign(photo('photo'), shape('a'), shape('b'), shape('locked', { locked: true }));
    const offered = (...ids: string[]) => {
      selectNodes(ids);
      return layerOrderActions.flatMap(({ id, run }) => (run.hasEffect() ? id : []));
    };

    // The photo has no other picture to pass, a can't go below the photo, and a locked node never
    // reaches the reorder.
    expect(offered('photo')).toEqual([]);
    expect(offered('a')).toEqual(['bringForward', 'bringToFront']);
    expect(offered('locked')).toEqual([]);
  });

  it('adds a picture over the old ones but behind the design, with no gap to put it in', async () => {
    await openDesign(photo('old'), shape('a'));
    // The shape comes first in the list, yet the picture still lands below a: each kind finds its
    // own place.
    addNodes([shape('b'), photo('new')]);

    expect(stack()).toBe('old new a b');
  });

  it('keeps a new picture behind the words when a logo lies in front of them', async () => {
    await openDesign(photo('old'), textNode('song-lyrics'), photo('logo'));
    // The place is set by the words and not by the topmost picture, or the new one would cover the
    // lyrics.
    addNodes([photo('new')]);

    expect(stack()).toBe('old new song-lyrics logo');
  });
});

it('aligns a turned node by what is seen of it, and evens out gaps around a locked one', async () => {
  await openDesign(
    shape('a', { rotation: 90 }),
    shape('b', { x: 0.15 }),
    shape('c', { x: 0.8 }),
    shape('d', { locked: true }),
  );
  selectNodes(['a', 'd']);
  alignSelection('left');
  // Turned by 90 degrees, the box 0.2 wide is seen 0.05625 wide. Its visible edge lies (0.2 -
  // 0.05625) / 2 = 0.071875 right of x, so x must go below zero to bring that edge to the canvas
  // edge.
  expect(findNode('a')?.x).toBeCloseTo(-0.071875);

  selectNodes(['a', 'b', 'c', 'd']);
  distributeSelection('x');
  // What is seen of a ends at 0.05625 and c starts at 0.8. Less b's own 0.2, that leaves two gaps
  // of 0.271875, which puts b at 0.328125.
  expect(findNode('b')?.x).toBeCloseTo(0.05625 + (0.8 - 0.05625 - 0.2) / 2);
  expect(findNode('d')?.x).toBe(0.1);
});

it('gives copies a group of their own, and starts Shift+Tab at the last node', async () => {
  await openDesign(shape('a', { groupId: 'pair' }), shape('b', { groupId: 'pair' }));
  selectNeighbour(-1);
  expect(useEditorStore.getState().selectedIds).toEqual(['b']);

  // Copies that kept the id `pair` would join the originals' group, so both get one new id.
  duplicateNodes(['a', 'b']);
  const [first, second] = selectedNodes();
  expect(first?.groupId).toMatch(/^group-/);
  expect(second?.groupId).toBe(first?.groupId);
});

it("keeps a theme's node locked, in its place and out of groups", async () => {
  await openDesign(shape('theme-frame'), shape('box'));
  selectNodes(['theme-frame', 'box']);
  // `updateNodes` skips the unlocking, and because the frame stays locked, the nudge and the cut
  // below pass it by.
  updateNode('theme-frame', { locked: false });
  nudgeSelection({ x: 10, y: 0 });
  groupSelection();
  expect(currentNodes().some((node) => node.groupId)).toBe(false);

  cutNodes();

  expect(findNode('theme-frame')).toMatchObject({ locked: true, x: 0.1 });
  expect(stack()).toBe('theme-frame');
});

it('deletes all but the last copyright line', async () => {
  const credits = [textNode('song-copyright', { id: 'spare' }), textNode('song-copyright')];
  await openDesign(...credits);
  deleteNodes(['spare', 'song-copyright']);
  expect(stack(), 'on the lyrics, where no credit shows').toBe('');

  setActiveLayout('song-title');
  deleteNodes(currentNodes().map(({ id }) => id));
  addNodes(credits);
  deleteNodes(currentNodes().map(({ id }) => id));
  expect(currentNodes()).toMatchObject([{ role: 'song-copyright' }]);
});

it.each([
  ['lyrics', 'song-lyrics'],
  ['lyrics', 'plain-text'],
  ['song-title', 'plain-text'],
] as const)('adds to "%s" a text that shows there: %s', async (layout, role) => {
  // A lyric line already fills the layout's main text, though its role isn't `song-lyrics`, so the
  // default falls back to free text.
  await openDesign(...(role === 'plain-text' ? [textNode('song-lyric-line-1')] : []));
  setActiveLayout(layout);
  addText();

  expect(selectedNodes()).toMatchObject([{ role }]);
});

it('gives the words of a song the room that they have in a new design, and a second box its own', async () => {
  await openDesign();
  setActiveLayout('lyrics');
  addText();
  expect(selectedNodes()[0]?.height).toBeGreaterThan(0.5);

  // The role is named because the default would now be free text. With the seed's place taken, the
  // box is measured for its own text.
  addText('song-lyrics');
  expect(selectedNodes()[0]?.height).toBeLessThan(0.1);
});

describe('pasting', () => {
  // With nothing on the system clipboard, `paste` falls back to the copied nodes.
  const nothing = { text: '', hasPicture: false };
  const whole = { x: 0, y: 0, width: 1, height: 1 };
  const pasted = () => {
    paste(nothing);
    return selectedNodes().map(({ src, x }) => [src, Math.round(x * 1920)]);
  };

  it('lays a copy beside its original, and elsewhere on the same place', async () => {
    await openDesign({ ...photo('photo'), ...whole }, shape('locked', { locked: true }));
    copyNodes(['photo']);
    expect(pasted()).toEqual([['photo.jpg', 20]]);

    setActiveLayout('lyrics-livestream');
    // No copy lies at x 0 on this layout yet, so the first paste keeps the place and the second
    // moves 20 pixels.
    expect(pasted()).toEqual([['photo.jpg', 0]]);
    expect(pasted()).toEqual([['photo.jpg', 20]]);

    setActiveLayout('lyrics');
    // The locked node is neither removed nor kept for pasting, and the cut frees the photo's old
    // place.
    cutNodes(['photo', 'locked']);
    expect(pasted()).toEqual([['photo.jpg', 0]]);
  });

  it('says where a picture belongs that another program copied, and pastes no older nodes', async () => {
    await openDesign(shape('box'));
    copyNodes(['box']);
    paste({ text: '', hasPicture: true });

    expect(stack()).toBe('box');
    expect(useNotificationStore.getState().toasts).toMatchObject([
      { description: expect.stringContaining('Upload') },
    ]);
  });

  it.each([
    ['a picture', '', ['image.png'], { text: '', hasPicture: true }],
    ['a file, with its name', 'easter.jpg', ['easter.jpg'], { text: '', hasPicture: true }],
    ['words, with a picture of them', 'Easter', ['image.png'], { text: 'Easter', hasPicture: false }],
  ])('reads %s', (_, text, names, read) => {
    const files = names.map((name) => ({ name }));
    expect(readPastedData({ getData: () => text, files })).toEqual(read);
  });
});

describe('a node brought into another layout', () => {
  let copyId = '';
  const original = () => findNode('song-lyrics', 'lyrics');

  function bringOver() {
    // Taken from the pool, since `bringOverNode` needs the source layout and page that a plain
    // node lacks.
    const source = layoutNodePool(useEditorStore.getState().layouts).find(({ id }) => id === 'song-lyrics');
    if (source) bringOverNode(source);
    return selectedNodes()[0];
  }

  beforeEach(async () => {
    await openDesign(textNode('song-lyrics', { fontSize: 80 }));
    setActiveLayout('lyrics-livestream');
    copyId = bringOver()?.id ?? '';
  });

  it('shares its look but not its place, until its role changes', () => {
    updateNode(copyId, { fontSize: 40, y: 0.7 });
    expect(original()).toMatchObject({ fontSize: 40, y: 0.1 });

    // The new role ends the link before the size can spread, and the original, now alone, loses
    // its link id.
    updateNode(copyId, { role: 'song-title', fontSize: 20 });
    expect(original()).toMatchObject({ role: 'song-lyrics', fontSize: 40, linkId: undefined });
  });

  it('is a plain copy the second time, and leaves the original when deleted', () => {
    // The first copy already carries the link id on this page, so this one goes in unlinked.
    expect(bringOver()?.linkId).toBeUndefined();

    deleteNodes([copyId]);
    expect(original()).toMatchObject({ linkId: undefined });
  });
});

it("repeats the screen's backdrops in a band that reads back as it was set", async () => {
  const whole = { x: 0, y: 0, width: 1, height: 1 };
  await openDesign({ ...photo('under'), ...whole }, { ...photo('over'), ...whole }, shape('small'));
  setActiveLayout('lyrics-livestream');
  setBackgroundType('clone-main');
  // A height of 10 is raised to 20, and centring gives y = (1 - 0.2) / 2 = 0.4.
  setCloneSettings({ heightPercentage: 10, position: 'center' });

  expect(currentNodes()).toMatchObject([
    { src: 'under.jpg', y: 0.4, zIndex: -1 },
    { src: 'over.jpg', y: 0.4, zIndex: 0 },
  ]);
  expect(streamBackgroundOf(currentNodes())).toMatchObject({
    cloneSettings: { heightPercentage: 20, position: 'center' },
  });

  // At 100 percent each position gives y 0, yet going on to 60 must still centre the band: (1 -
  // 0.6) / 2 = 0.2.
  setCloneSettings({ heightPercentage: 100 });
  setCloneSettings({ heightPercentage: 60 });
  expect(currentNodes()).toMatchObject([{ y: 0.2 }, { y: 0.2 }]);

  setActiveLayout('lyrics');
  updateNode('over', { src: 'easter.jpg' }, 'own');
  const bandSources = () =>
    useEditorStore.getState().layouts['lyrics-livestream']?.mainNodes.map(({ src, y }) => [src, y]);
  expect(bandSources()).toEqual([
    ['under.jpg', 0.2],
    ['easter.jpg', 0.2],
  ]);
  // The source and the band that follows it were committed together, so one undo takes back both.
  undo();
  expect(bandSources()).toContainEqual(['over.jpg', 0.2]);
});

it('gives the band the black that the projector shows for a canvas without a colour', async () => {
  await openDesign(shape('small'));
  useEditorStore.setState({ canvasBackground: 'transparent' });
  setActiveLayout('lyrics-livestream');
  setBackgroundType('clone-main');

  expect(currentNodes()).toMatchObject([{ fill: '#000000' }]);
});
