/*
 * Checks that a change of the preview's screens animates the panel in the grid and leaves it still
 * beside the strip.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useScreenDockStore } from '@/stores/live/screenDockStore';
import { useGridPanelHeight } from './useGridPanelHeight';

test.each([
  ['glides with the preview above it in the grid', true],
  ['keeps its full height beside the strip', false],
])('the panel %s', (_, isGrid) => {
  const panel = document.createElement('div');
  const animate = vi.fn();
  panel.animate = animate;
  useScreenDockStore.setState({ dockOrder: ['STREAM'], dockCollapsed: false });
  renderHook(() => useGridPanelHeight({ current: panel }, { width: 400, height: 900 }, isGrid));

  // The collapse must follow the first render, which only notes a height and has nothing to glide
  // from.
  act(() => useScreenDockStore.setState({ dockCollapsed: true }));

  expect(animate).toHaveBeenCalledTimes(isGrid ? 1 : 0);
});
