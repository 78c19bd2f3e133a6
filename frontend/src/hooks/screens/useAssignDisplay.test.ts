/*
 * Feeds four stubbed screens to the display store and answers the questions one by one, by a role
 * or by "not now". Screen 1 is the primary one and is not asked about; each answer must bring up
 * the next screen, and the last must leave none pending.
 */
import { expect, test, vi } from 'vitest';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { normalizeDisplay } from '@/stores/screens/outputRecords';
import { useAssignDisplay } from './useAssignDisplay';

const screen = (id: number) =>
  normalizeDisplay({
    id,
    fingerprint: 'hd',
    isPrimary: id === 1,
    bounds: { x: id * 1920, y: 0, width: 1920, height: 1080 },
  });

test('of the screens that come together, each is asked about when the one before is answered', async () => {
  vi.stubGlobal('appAPI', { screens: { getDisplays: async () => [1, 2, 3, 4].map(screen) } });
  await useDisplaysStore.getState().refreshDisplays();
  // Works outside a component, as it calls no React hook and returns a constant object.
  const { assign, notNow } = useAssignDisplay();
  const askedAbout = () => useDisplaysStore.getState().pendingNewDisplay?.id;

  expect(askedAbout()).toBe(2);
  assign(2, 'MAIN');
  expect(askedAbout()).toBe(3);
  notNow([screen(3)]);
  expect(askedAbout()).toBe(4);
  assign(4, 'CONFIDENCE');
  expect(askedAbout()).toBeUndefined();
});
