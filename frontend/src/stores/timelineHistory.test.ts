/*
 * Checks undo and redo on a small store, with fake timers so that the 500 ms burst limit passes on
 * command. Each test attaches the history to a store of its own, without hooks, and edits it
 * through add. The history itself lives in module state, so it has to be emptied between tests.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createStore } from 'zustand';
import {
  attachTimelineHistory,
  canRedoTimeline,
  canUndoTimeline,
  clearTimelineHistory,
  redoTimeline,
  runWithoutTimelineHistory,
  undoTimeline,
} from './timelineHistory';

beforeEach(() => vi.useFakeTimers());
// The pending burst timer belongs to the fake clock, so it is cleared before the real timers
// return.
afterEach(() => {
  clearTimelineHistory();
  vi.useRealTimers();
});

function trackedTimeline() {
  const store = createStore(() => ({
    timeline: { slides: {}, groups: {}, timelineOrder: '', _version: 0, operation: () => 'kept' },
  }));
  onTestFinished(attachTimelineHistory(store));

  function add(item: string, thenWaitMs = 600) {
    // The version has to rise with the order, since the history ignores a change that leaves it
    // alone.
    store.setState(({ timeline }) => ({
      timeline: {
        ...timeline,
        timelineOrder: timeline.timelineOrder + item,
        _version: timeline._version + 1,
      },
    }));
    vi.advanceTimersByTime(thenWaitMs);
  }
  return { store, add, order: () => store.getState().timeline.timelineOrder };
}

// b comes at 300 ms and restarts the timer, which ends the burst at 800; c comes at 900.
test('edits 300 ms apart undo as one step, 600 ms apart as two, and the operations survive', () => {
  const { store, add, order } = trackedTimeline();
  add('a', 300);
  add('b');
  add('c');

  undoTimeline();
  expect(order()).toBe('ab');
  undoTimeline();
  expect(order()).toBe('');
  expect(canUndoTimeline()).toBe(false);

  redoTimeline();
  redoTimeline();
  expect(order()).toBe('abc');
  expect(store.getState().timeline.operation()).toBe('kept');
});

test('an undo right after an edit takes back that edit alone, and a redo brings it back', () => {
  const { add, order } = trackedTimeline();
  add('a');
  add('b', 100);

  undoTimeline();
  vi.advanceTimersByTime(1000);
  expect(order()).toBe('a');

  redoTimeline();
  expect(order()).toBe('ab');
});

test('a redo right after a new edit does not overwrite it', () => {
  const { add, order } = trackedTimeline();
  add('a');
  undoTimeline();
  add('b', 100);

  expect(canRedoTimeline()).toBe(false);
  redoTimeline();
  expect(order()).toBe('b');
});

test('only the last 25 steps are kept, and background changes make none', () => {
  const { add, order } = trackedTimeline();
  runWithoutTimelineHistory(() => add('-'));
  expect(canUndoTimeline()).toBe(false);

  // These are 26 steps, so the one for a drops out and its letter stays.
  for (const letter of 'abcdefghijklmnopqrstuvwxyz') add(letter);
  while (canUndoTimeline()) undoTimeline();
  expect(order()).toBe('-a');
});
