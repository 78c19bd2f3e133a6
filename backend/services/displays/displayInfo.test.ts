/*
 * Checks the display fingerprint and the names shown for screens, the latter through labelsOf,
 * which orders a fake desk and names each screen on it.
 */
import { expect, test } from 'vitest';
import { buildDisplayInfo, generateDisplayFingerprint, getOrderedDisplays } from './displayInfo';
import { fakeDesk, screenAt } from './testing/fakeDesk';

function labelsOf(...labels: string[]): string[] {
  // Each further label is placed 2000 further to the left.
  const { shell } = fakeDesk(
    ...labels.map((label, index) => screenAt(index + 2, -2000 * (index + 1), { label })),
  );
  const ordered = getOrderedDisplays(shell.displays);
  const vendorCodes = new Map([['qn65q80b', 'SAM']]);

  return ordered.map((display) => buildDisplayInfo(display, ordered, vendorCodes, new Map()).label);
}

test('the fingerprint, which saved set-ups hold, follows the mode alone', () => {
  // The rate 59.94 is rounded to 60 before hashing; the id and the position do not count.
  expect(generateDisplayFingerprint(screenAt(7, -1920, { displayFrequency: 59.94 }))).toBe('1c3ac54d743c');
  expect(generateDisplayFingerprint(screenAt(7, -1920, { displayFrequency: 30 }))).not.toBe('1c3ac54d743c');
});

test.each([
  ['QN65Q80B (2)', 'Samsung TV'],
  ['SAMSUNG C27F390', 'Samsung screen'],
  ['EPSON EB-2250U', 'Epson projector'],
  ['Epson TV', 'Epson TV'],
  ['Bulge 27', 'Bulge 27'],
  ['HDMI-1', 'Display 2'],
  ['Generic PnP Monitor', 'Display 2'],
])('the screen %j is called %j', (label, name) => {
  expect(labelsOf(label)).toEqual(['Built-in screen', name]);
});

test('the primary display comes first, and like screens are numbered from left to right', () => {
  // Wall (2) stands leftmost, at -6000, and so becomes Wall 1. The nameless screen is third in the
  // order, and Wall (1) becomes Wall 2.
  expect(labelsOf('Wall (1)', '', 'Wall (2)')).toEqual(['Built-in screen', 'Wall 1', 'Display 3', 'Wall 2']);
});
