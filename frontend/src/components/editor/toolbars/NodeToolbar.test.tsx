/*
 * Drives the toolbar with user events and checks what arrives in the editor store. The helper
 * select sets up a design with one selected node and renders the toolbar; press and slide work the
 * controls by accessible name, and edited reads the node back. The store lives outside React, so
 * select must fill it before each render. The test of saving progress differs: it renders
 * AdjustButton alone and writes the session straight into the adjust store.
 */
import type { ToolbarPosition } from '@shared/presets/editorPreferences';
import type { PresetNode } from '@shared/presets/node';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { undo } from '@/services/editor/commands/historyCommands';
import { shape } from '@/services/editor/testing/openDesign';
import { useAdjustStore } from '@/stores/editor/adjustStore';
import { findNode } from '@/stores/editor/editorSelectors';
import { closedEditorState, useEditorStore } from '@/stores/editor/editorStore';
import { defaultSvgGradientFill, gradientValueOf } from '@/utils/editor/twoColorGradient';
import { AdjustButton } from './AdjustButton';
import { NodeToolbar } from './NodeToolbar';

// Lets font loading succeed at once, so choosing a font needs no font file. Vitest hoists this
// call above the imports, so it takes effect although it is written below them.
vi.mock('@/services/editor/fonts/fontLoads', () => ({ loadShippedFamily: async () => true }));

afterEach(() => {
  // Unmounts the toolbar, or the next test would find its buttons twice.
  cleanup();
  // Takes back the mocked clock of the slider test.
  vi.restoreAllMocks();
});

/**
 * The given fields override the base shape, including its id. The helper edited looks for 'node',
 * so it finds nothing in a test that changes the id.
 */
function select(fields: Partial<PresetNode>, position: ToolbarPosition = 'bottom'): void {
  const node: PresetNode = { id: 'node', type: 'shape', x: 0, y: 0, width: 0.25, height: 0.25, ...fields };

  // The closed state comes first to clear what an earlier test left, then the layout and the
  // selection go on top.
  useEditorStore.setState({
    ...closedEditorState(),
    layouts: { body: { mainNodes: [node] } },
    selectedIds: [node.id],
  });
  render(<NodeToolbar position={position} />);
}

/**
 * A string must match the whole accessible name, so 'Border' does not also hit the button whose
 * name begins with "Border color"; that one needs a pattern.
 */
const press = (name: string | RegExp, role = 'button') => userEvent.click(screen.getByRole(role, { name }));
/**
 * Sets the value with a single change event, with no pointer movement in between.
 */
const slide = (name: string, value: number) =>
  fireEvent.change(screen.getByRole('slider', { name }), { target: { value } });
/**
 * A function, so that each call reads the store afresh and sees the latest edit.
 */
const edited = () => findNode('node');

// Text that is not a colour leaves the fill as it was, while six bare hex digits gain a hash and
// capitals: 3b82f6 is stored as #3B82F6.
it.each([
  ['', 'transparent'],
  ['#12', 'transparent'],
  ['sky blue', 'transparent'],
  ['3b82f6', '#3B82F6'],
])('leaves a transparent fill, after "%s" in its hex field, as %s', async (typed, fill) => {
  select({ fill: 'transparent' });

  await press('Fill');
  await press('Hex color', 'textbox');
  await userEvent.keyboard(`${typed}{Tab}`);

  expect(edited()?.fill).toBe(fill);
});

it('offers no way to unlock a part of the theme', () => {
  select({ id: 'theme-frame', locked: true });

  expect(screen.getByRole('toolbar').textContent).toBe('Part of the theme');
  // Without any button in the toolbar there can be none for unlocking.
  expect(screen.queryByRole('button')).toBeNull();
});

it('shows how far the saving of an adjustment has come, once it reports', () => {
  // The const assertion keeps 'body' and 'video' as literal types instead of widening them to
  // string.
  const session = {
    nodeId: 'node',
    layout: 'body',
    kind: 'video',
    originalSrc: 'clip.mp4',
    values: {},
  } as const;
  // The store is written from outside React, so act is needed for the new state to be rendered
  // before the checks.
  const save = (progress: number | null) =>
    act(() =>
      useAdjustStore.setState({ session: { ...session, status: 'saving', progress, showOriginal: false } }),
    );
  render(<AdjustButton node={shape('node')} />);

  save(null);
  expect(screen.queryByRole('progressbar')).toBeNull();
  save(0.416);
  // 0.416 is 41.6 percent, announced as the rounded 42.
  expect(screen.getByRole('progressbar', { name: 'Saving' }).getAttribute('aria-valuenow')).toBe('42');
});

it('leaves a gradient alone in the side toolbar until a colour is chosen', async () => {
  const fill = gradientValueOf(defaultSvgGradientFill('#FF0000'));
  select({ fill }, 'right');

  await press('Shape fill');
  await press('Hex color', 'textbox');
  // Passing through the hex field without typing must not turn the gradient into a plain colour.
  await userEvent.tab();
  expect(edited()?.fill).toBe(fill);

  // Choosing a swatch does replace it, and the whole fill becomes that one colour.
  await press('#3B82F6');
  expect(edited()?.fill).toBe('#3B82F6');
});

it("keeps the theme of an effect's colour apart from the design's, and closes one layer for each Escape", async () => {
  select({ stroke: '#000000', strokeWidth: 4 });
  await press('Border');
  await press(/^Border color/);
  await press(/^Theme/);
  await press(/Oceanic/, 'option');

  // The theme chosen for an effect goes to localStorage, while the design's own themeId in the
  // editor store must not follow it.
  expect(localStorage.getItem('kesrin-color-theme')).toBe('oceanic');
  expect(useEditorStore.getState().themeId).toBe('standard');

  // One Escape closes the colour flyout alone; the Border flyout around it has to stay open.
  await userEvent.keyboard('{Escape}');
  expect(screen.getByRole('button', { name: /^Border color/ }).getAttribute('aria-expanded')).toBe('false');
  expect(screen.getByRole('button', { name: 'Border' }).getAttribute('aria-expanded')).toBe('true');
});

it('gives a text without a shadow the standard one, and remembers a direction chosen at no distance', async () => {
  select({ type: 'text' });
  await press('Effects');
  await press('Standard');
  expect(edited()?.shadow).toMatchObject({ enabled: true, offset: { x: 0, y: 4 } });

  await press('Advanced');
  // At distance 0 the offset is x 0, y 0 and holds no direction, so the 180 degrees set next must
  // be remembered somewhere other than in the offset.
  slide('Offset', 0);
  slide('Direction', 180);
  slide('Offset', 10);
  // 180 degrees points left, so a distance of 10 gives x -10 and y 0.
  expect(edited()?.shadow?.offset).toEqual({ x: -10, y: 0 });
});

it('says that no font was found although some are recent, and clears the search before it closes', async () => {
  select({ type: 'text' });
  await press('Font: Inter');
  // Choosing Lora puts it among the recent fonts, which must not hide the message about an empty
  // search.
  await userEvent.keyboard('lora{Enter}');
  await press('Font: Lora');
  await userEvent.clear(screen.getByRole('searchbox'));
  await userEvent.keyboard('no such font');
  // getByText throws when nothing matches, so this line is itself a check.
  screen.getByText('No fonts found');

  // The first Escape only empties the search: the recent fonts return and the flyout is still
  // expanded.
  await userEvent.keyboard('{Escape}');
  expect(screen.getByRole('group', { name: 'Recent' }).textContent).toContain('Lora');
  expect(screen.getByRole('button', { name: 'Font: Lora' }).getAttribute('aria-expanded')).toBe('true');
});

it('restores the thickness of a border, and stores the largest radius as fully round', async () => {
  select({ stroke: '#FF0000', strokeWidth: 12, cornerRadii: [8, 0, 8, 0] });
  await press('Border');
  await press('Border', 'switch');
  expect(edited()?.strokeWidth).toBe(0);
  await press('Border', 'switch');

  await press('Rounded corners');
  await press('Same for all corners', 'switch');
  // The four radii 8, 0, 8, 0 become a single 8, and the list is cleared so that only one form
  // remains.
  expect(edited()).toMatchObject({ strokeWidth: 12, cornerRadius: 8, cornerRadii: undefined });

  // On a canvas of 1920 by 1080 the node measures 480 by 270, so 135 is half its shorter side and
  // the largest radius. It is stored as 9999, which stays fully round if the box grows.
  slide('Rounded corners', 135);
  expect(edited()?.cornerRadius).toBe(9999);
});

it('undoes a slow drag of a slider in one step', async () => {
  select({});
  await press('Adjust opacity');

  fireEvent.pointerDown(screen.getByRole('slider'));
  for (const percent of [80, 60, 40]) {
    // Reads the clock as mocked in the round before, so each step lies five seconds after the
    // last. The drag must count as one because of the pointer events, not because its steps are
    // close in time.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 5000);
    slide('Opacity', percent);
  }
  fireEvent.pointerUp(screen.getByRole('slider'));
  expect(edited()?.opacity).toBe(0.4);

  undo();
  // A single undo goes back past 0.6 and 0.8 to the state before the drag, where no opacity was
  // set.
  expect(edited()?.opacity).toBeUndefined();
});

it('keeps the proportions that a box had before a new width was typed, digit by digit', async () => {
  select({ width: 400 / 1920, height: 100 / 1080 });
  await press('Position');
  await press(/Keep width and height/);
  await press('Width', 'textbox');
  // Selects the old number and types over it, so the field passes through 6 and 60 before it
  // reaches 600.
  await userEvent.keyboard('{Control>}a{/Control}600');

  // The box was 400 by 100, which is 4 to 1, so a width of 600 calls for a height of 150.
  expect(edited()).toMatchObject({ width: 600 / 1920, height: 150 / 1080 });
});
