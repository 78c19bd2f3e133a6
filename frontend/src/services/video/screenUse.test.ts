/*
 * Takes the in-use flag through one presentation: open but empty screens, a live slide, cleared
 * screens during and after a show, and closed screens. The steps build on each other, since the
 * stores and the follower carry their state along.
 */
import { OUTPUT_ROLES } from '@shared/frames/outputRole';
import { expect, it, vi } from 'vitest';
import { useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { letShowRun } from '@/stores/live/testing/letShowRun';
import { navigation, openService, recordPresentations } from '@/stores/timeline/testing/service';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { followScreenUse, useScreenUse } from './screenUse';

it('frees the screens once nothing has been on them for three minutes, also under cleared screens after a show, or as soon as they are closed', async () => {
  openService('a');
  recordPresentations();
  // Comes before the follower starts, so that its quiet timer runs on the fake clock.
  vi.useFakeTimers();
  const openScreens = (...ids: 'MAIN'[]) =>
    useUnifiedStore.setState(({ outputs }) => ({
      outputs: { ...outputs, registeredLocalOutputs: new Set(ids) },
    }));
  const isInUse = () => useScreenUse.getState().isInUse;
  followScreenUse();
  expect(isInUse()).toBe(false);

  openScreens('MAIN');
  vi.advanceTimersByTime(170_000);
  expect(isInUse()).toBe(true);
  // 170 s are short of the 180 s limit; 20 s more pass it.
  vi.advanceTimersByTime(20_000);
  expect(isInUse()).toBe(false);

  await navigation().goToKey('slide:a');
  vi.advanceTimersByTime(600_000);
  expect(isInUse()).toBe(true);

  const { hideAll, showAll } = useHiddenLayersStore.getState();
  letShowRun(true);
  for (const screen of OUTPUT_ROLES) hideAll(screen);
  vi.advanceTimersByTime(190_000);
  expect(isInUse()).toBe(true);
  // The quiet time starts only here, as the slide under cleared screens counted as shown while the
  // show ran.
  letShowRun(false);
  vi.advanceTimersByTime(190_000);
  expect(isInUse()).toBe(false);
  showAll('MAIN');
  expect(isInUse()).toBe(true);

  openScreens();
  expect(isInUse()).toBe(false);
  vi.useRealTimers();
});
