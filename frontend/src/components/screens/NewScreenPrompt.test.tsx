/*
 * Checks that the prompt for a new screen steps aside while the settings show the tab for
 * displays, and only then. The stores are filled first, so that the prompt shows from the first
 * render.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useGuideStore } from '@/stores/guides/guideStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { NewScreenPrompt } from './NewScreenPrompt';

test('the question about a new screen never covers the settings that answer it', () => {
  // The prompt flashes the screen's number as it appears, which needs the app's API.
  vi.stubGlobal('appAPI', { screens: { showTestNumbers: async () => {} } });
  // Once the app is ready, a pending boot guide no longer holds the prompt back.
  useGuideStore.setState({ appReady: true });
  useDisplaysStore.setState({ pendingNewDisplay: normalizeDisplay({ id: 2 }) });
  const { openSettings, closeSettings } = useUnifiedStore.getState().modals;
  const isAsked = () => screen.queryByRole('region', { name: 'New screen found' }) !== null;

  render(<NewScreenPrompt />);
  expect(isAsked()).toBe(true);
  act(() => openSettings('displays'));
  expect(isAsked()).toBe(false);
  // Settings open on another tab don't ask the question, so the prompt has to return.
  act(() => openSettings('audio'));
  expect(isAsked()).toBe(true);
  act(() => openSettings('displays'));
  // Closes from the displays tab, to show that an open dialog matters and not just the tab last
  // used.
  act(closeSettings);
  expect(isAsked()).toBe(true);
});
