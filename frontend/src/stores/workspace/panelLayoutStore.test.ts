/*
 * Checks how the workspace's panels get their sizes from stored values, drags and the size of the
 * window. Each test opens a workspace through openWorkspace, which fills localStorage, stubs a
 * window of 1600 by 1000 and loads the stores afresh. The tests then drag, toggle or resize, and
 * read the sizes back through the selectors.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { gridPanelHeight } from '@/utils/workspace/panelSizes';

afterEach(() => localStorage.clear());

function resizeWindow(width: number) {
  vi.stubGlobal('innerWidth', width);
  window.dispatchEvent(new Event('resize'));
}

async function openWorkspace(stored: Record<string, string> = {}) {
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
  vi.stubGlobal('innerWidth', 1600);
  vi.stubGlobal('innerHeight', 1000);
  // Drops the loaded modules, so that the imports below start new stores after the storage and
  // window are set. Both stores are imported after it, so that they work on the same instances.
  vi.resetModules();

  const layout = await import('./panelLayoutStore');
  const { useMediaPanelStore } = await import('../library/mediaPanelStore');
  onTestFinished(layout.followWindowAndBrowser());

  function dragBrowser(delta: number) {
    const drag = layout.browserResize();
    drag.onEnd(drag.valueFor(delta), true);
  }
  return {
    ...layout,
    dragBrowser,
    sizes: layout.usePanelLayoutStore.getState,
    panel: useMediaPanelStore.getState,
  };
}

test.each([
  ['10', 239.5],
  ['900', 400],
  ['abc', 239.5],
  ['300', 300],
])('a stored timeline height of %s opens as %d', async (stored, height) => {
  const { sizes, selectTimelineHeight } = await openWorkspace({ 'kesrin:timelineHeight': stored });
  expect(selectTimelineHeight(sizes())).toBe(height);
});

test('dragging the library across 560 expands or collapses it, and keeps the dragged width', async () => {
  const { sizes, panel, dragBrowser } = await openWorkspace();

  // The library starts at 344, so this drag gives 344 + 356 = 700; the next gives 700 - 250 = 450.
  dragBrowser(356);
  expect(sizes().leftPanelWidth).toBe(700);
  expect(panel()).toMatchObject({ isExpanded: true, viewMode: 'grid' });

  dragBrowser(-250);
  expect(sizes().leftPanelWidth).toBe(450);
  expect(panel()).toMatchObject({ isExpanded: false, viewMode: 'compact' });

  dragBrowser(5000);
  expect(sizes().leftPanelWidth).toBe(800);
  panel().toggleExpanded();
  expect(sizes().leftPanelWidth).toBe(344);
});

test('a window that opens small and is maximised gets the chosen height of its timeline back', async () => {
  const { sizes, selectTimelineHeight } = await openWorkspace({ 'kesrin:timelineHeight': '520' });
  expect(selectTimelineHeight(sizes())).toBe(400);

  // The height goes first, since resizeWindow sets only the width before it sends the event.
  vi.stubGlobal('innerHeight', 1400);
  resizeWindow(2560);
  expect(selectTimelineHeight(sizes())).toBe(520);
});

// The narrow windows limit only the width that is shown. The stored 600 survives them, and applies
// again at 1600.
test('a window that shrinks and grows again gets its right column back', async () => {
  const { sizes, selectGridRightColumnWidth } = await openWorkspace({ 'kesrin:gridRightColumnWidth': '600' });

  for (const [windowWidth, columnWidth] of [
    [1200, 468],
    [1000, 320],
    [1600, 600],
  ] as const) {
    resizeWindow(windowWidth);
    expect(selectGridRightColumnWidth(sizes())).toBe(columnWidth);
  }
});

test('in a small window the library and the AutoPilot panel make room for each other', async () => {
  const { sizes, panel, handleAIPanelToggle, selectIsAIPanelExpanded } = await openWorkspace();
  const isExpanded = () => selectIsAIPanelExpanded(sizes());
  expect(isExpanded()).toBe(true);

  resizeWindow(1024);
  expect(isExpanded()).toBe(true);
  panel().setExpanded(true);
  expect(isExpanded()).toBe(false);

  handleAIPanelToggle(true);
  expect([isExpanded(), panel().isExpanded]).toEqual([true, false]);
  // Closed by hand, the panel stays closed when the window grows, though it was open at 1600
  // before.
  handleAIPanelToggle(false);
  resizeWindow(1600);
  expect(isExpanded()).toBe(false);
});

// Where there is room, 8 is left over: 900 - 500 - 8 = 392. In the third row only 168 remains
// beside the preview, yet the panel gets 200.
test.each([
  [900, 500, 392],
  [588, 326, 254],
  [588, 420, 200],
  [400, 380, 101],
  [200, 190, 2],
])('under a preview of %d and %d the panel gets %d', (columnHeight, previewHeight, height) => {
  expect(gridPanelHeight(columnHeight, previewHeight)).toBe(height);
});
