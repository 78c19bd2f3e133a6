/*
 * Checks which screen becomes the hero as screens go and come back, on the real store.
 */
import { beforeEach, expect, it } from 'vitest';
import { useScreenDockStore } from './screenDockStore';

const dock = useScreenDockStore.getState;
const screens = () => [dock().activeScreenId, ...dock().dockOrder];

beforeEach(() => {
  useScreenDockStore.setState(useScreenDockStore.getInitialState());
  // MAIN starts as the hero, so leaving it out here makes STREAM the hero and notes MAIN as
  // absent.
  dock().syncLayout(['STREAM', 'CONFIDENCE']);
});

it('gives the large preview back to a screen that was unplugged', () => {
  expect(screens()).toEqual(['STREAM', 'CONFIDENCE']);

  dock().syncLayout(['STREAM', 'CONFIDENCE', 'MAIN']);
  expect(screens()).toEqual(['MAIN', 'STREAM', 'CONFIDENCE']);
});

it('keeps the screen that the operator put in front meanwhile', () => {
  // Choosing a hero by hand clears the absent one.
  dock().swapWithHero('CONFIDENCE');

  dock().syncLayout(['STREAM', 'CONFIDENCE', 'MAIN']);
  expect(screens()).toEqual(['CONFIDENCE', 'STREAM', 'MAIN']);
});
