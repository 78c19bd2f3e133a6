/*
 * Checks how places for posts change while a week is made, and how far the bar of each is. Ids
 * come from slot numbers, and `seen` stands for what the operator was already shown, which decides
 * whether a finished post lands or is simply there.
 */
import { expect, it } from 'vitest';
import type { SundayPost } from '../records/sundayPost';
import {
  type PlaceProgress,
  placeFraction,
  placesOf,
  type RevealedRun,
  type SeenPlaces,
} from './makingReveal';

const serviceId = 'service-2026-03-08';
const id = (slot: number) => `${serviceId}-post-${slot}`;
const posts = (...slots: number[]) => slots.map((slot) => ({ id: id(slot) }) as SundayPost);
const run = (fields: Partial<RevealedRun>): RevealedRun => ({
  ...{ serviceId, phase: 'pictures', total: 3, done: 0 },
  ...fields,
});
const seen = (...slots: number[]): SeenPlaces => new Map(slots.map((slot) => [id(slot), 'shown']));
const looksOf = (...args: Parameters<typeof placesOf>) => placesOf(...args).map(({ look }) => look);

it('keeps a place for each post that is being written, beside those that stay', () => {
  // Post 6 is neither among the three expected nor kept, so it gets no place.
  const places = placesOf(posts(1, 5, 6), run({ phase: 'writing', kept: [id(5)] }), new Map());
  expect(places.map(({ key, look }) => [key, look])).toEqual([
    ...[1, 2, 3].map((slot) => [id(slot), 'skeleton']),
    [id(5), 'card'],
  ]);
});

it('lets one post land after the other', () => {
  const one = run({ done: 1 });
  // The second post is next to be drawn, but stays a skeleton until the first has landed.
  expect(looksOf(posts(1, 2), one, seen(1, 2, 3))).toEqual(['landing', 'skeleton', 'skeleton']);

  const landed: SeenPlaces = new Map([...seen(1, 2, 3), [id(1), 'landed']]);
  expect(looksOf(posts(1, 2), one, landed)).toEqual(['card', 'drawing', 'skeleton']);
  // With the phase null every post counts as done, and the place without a post disappears.
  expect(looksOf(posts(1, 2), run({ phase: null }), landed)).toEqual(['card', 'landing']);
});

it('shows a post at once that nobody has seen in the making', () => {
  expect(looksOf(posts(1, 2, 3), run({ done: 2 }), new Map())).toEqual(['card', 'card', 'drawing']);
});

it('fills the bar of a place as its post comes about', () => {
  const at = (fields: Partial<PlaceProgress>, nowMs = 1000) =>
    placeFraction({ phase: 'pictures', card: 'waiting', stageAt: 0, stepAt: 0, ...fields }, nowMs);
  const inTurn = [
    at({ phase: 'asked' }),
    at({ phase: 'writing' }),
    at({ phase: 'writing' }, 20_000),
    at({}),
    at({ card: 'drawing' }),
    at({ card: 'drawing' }, 9000),
  ];
  // Equal to its own sorted copy means that the bar does not go back from one stage to the next:
  // writing stays below 0.4, where waiting stands, and drawing starts from there.
  expect(inTurn).toEqual(inTurn.toSorted((a, b) => a - b));
  expect([inTurn[0], inTurn[5]]).toEqual([0, 1]);
});
