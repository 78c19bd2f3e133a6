/*
 * Checks that workflow keys cannot clash, and runs the add-song fix against a scripted
 * conversation. The context answers each question with a fixed option id and runs actions
 * directly, while fake timers and a bare document decide whether the requested window appears.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { useDestinationIntentStore } from '@/stores/guides/destinationIntentStore';
import { WALK_THROUGH_TOURS } from '@/utils/guides/walkThroughs';
import { ADD_SONG_FIX } from './fixes/addSongFix';
import type { FixContext } from './fixes/guidedFix';
import { buildWorkflowRegistry, WORKFLOW_REGISTRY } from './workflowRegistry';

const destination = () => useDestinationIntentStore.getState().pendingDestination;

afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

test('each walk-through has a key of its own', () => {
  expect(WORKFLOW_REGISTRY.has('first-launch')).toBe(false);
  expect(() => buildWorkflowRegistry(WALK_THROUGH_TOURS, [ADD_SONG_FIX, ADD_SONG_FIX])).toThrow(
    'Workflow key registered twice: open-add-song',
  );
});

test('a song is added where the operator wants to, and a place that does not open is said so', async () => {
  vi.useFakeTimers();
  const said: string[] = [];
  const stepAside = vi.fn();
  const add = (choice: string) => {
    const context: FixContext = {
      say: (text) => said.push(text),
      ask: async (_question, options) => {
        const option = options.find(({ id }) => id === choice);
        // Fails loudly if the fix no longer offers the id, instead of answering something it never
        // asked.
        if (!option) throw new Error(`No option ${choice}`);
        return option.id;
      },
      act: (action, ...args) => action.run(...args),
      step: vi.fn(),
      stepAside,
    };
    return ADD_SONG_FIX.run(context);
  };

  // Not awaited yet: the fix waits on fake timers and would never settle until the clock is moved.
  // After 1000 ms the request is still pending; by 2100 ms the wait has run out and the request is
  // withdrawn.
  const missing = add('have');
  await vi.advanceTimersByTimeAsync(1000);
  expect(destination()).toBe('songs-browser');
  await vi.advanceTimersByTimeAsync(1100);
  expect([await missing, destination()]).toEqual(['not-fixed', null]);
  expect(said).toEqual(['I could not open that window. Try the Songs tab on the left.']);

  // With the anchor in the page beforehand, the first look finds it and no timer has to advance.
  document.body.innerHTML = '<div data-tour="lyriceditor.canvas"></div>';
  expect(await add('type')).toBe('fixed');
  // Counts over both runs, so it also shows that the failed one did not close the chat.
  expect(stepAside).toHaveBeenCalledOnce();
});
