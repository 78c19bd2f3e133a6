/*
 * Replays short stories of slide and screen events through `showAfterSlide` and
 * `showAfterScreens`, feeding the show that one step returns into the next, and then asks
 * `isShowUnderWay` at the minute of the last entry. Minutes become milliseconds on one made-up
 * clock, so no real time passes.
 */
import { expect, test } from 'vitest';
import { isShowUnderWay, type Show, showAfterScreens, showAfterSlide } from './show';

type Event = 'slide' | 'screen on' | 'screen off';

/** Whether a show is under way at the last minute, after events at the minutes before it. */
function isOnAfter(...story: [minute: number, event: Event | 'ask'][]): boolean {
  let show: Show | null = null;
  let hasScreen = false;
  let hasSlide = false;
  let now = 0;

  for (const [minute, event] of story) {
    now = minute * 60_000;
    // An 'ask' only moves the clock on, which lets a story end some time after its last event.
    if (event === 'ask') continue;
    if (event === 'slide') {
      // This stays true to the end of the story, so a screen that opens later counts as opening on
      // a slide.
      hasSlide = true;
      show = showAfterSlide(show, hasScreen, now);
    } else {
      hasScreen = event === 'screen on';
      show = showAfterScreens(show, { hasScreen, hasSlide }, now);
    }
  }
  return isShowUnderWay(show, now);
}

// Both limits are exclusive. With a slide at minute 1, minute 120 is 119 minutes later and still a
// show, while minute 121 is 120 later and is not. Screens closed at 9 may return at 13, but by 14
// the five minutes are used up.
test.each<[string, boolean, ...Parameters<typeof isOnAfter>]>([
  ['an open screen alone is no show', false, [0, 'screen on'], [1, 'ask']],
  ['a slide in the preview alone is no show', false, [0, 'slide'], [1, 'ask']],
  ['a screen that opens on a slide begins one', true, [0, 'slide'], [9, 'screen on'], [10, 'ask']],
  ['a sermon without slides goes on', true, [0, 'screen on'], [1, 'slide'], [120, 'ask']],
  ['screens that nobody closes end with the service', false, [0, 'screen on'], [1, 'slide'], [121, 'ask']],
  [
    'a projector restarts',
    true,
    [0, 'screen on'],
    [1, 'slide'],
    [9, 'screen off'],
    [13, 'screen on'],
    [60, 'ask'],
  ],
  [
    'a projector that comes back brings nobody with it',
    false,
    [0, 'screen on'],
    [1, 'slide'],
    [118, 'screen off'],
    [120, 'screen on'],
    [121, 'ask'],
  ],
  ['the screens are closed', false, [0, 'screen on'], [1, 'slide'], [9, 'screen off'], [14, 'ask']],
  [
    'work in the preview does not prolong it',
    false,
    [0, 'screen on'],
    [1, 'slide'],
    [9, 'screen off'],
    [13, 'slide'],
    [14, 'ask'],
  ],
  ['the clock is set back by a day', false, [1440, 'screen on'], [1441, 'slide'], [1, 'ask']],
])('%s', (_what, isOn, ...story) => expect(isOnAfter(...story)).toBe(isOn));
