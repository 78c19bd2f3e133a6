/*
 * Checks how stored key strings are written on macOS and elsewhere, including the order of
 * modifiers and the separators.
 */
import { expect, it } from 'vitest';
import { formatShortcutKeys } from './shortcuts';

it.each([
  ['Mod Shift z', '⇧⌘Z', 'Ctrl+Shift+Z'],
  ['Mod Alt ]', '⌥⌘]', 'Ctrl+Alt+]'],
  ['Mod =', '⌘+', 'Ctrl++'],
  ['Delete', '⌫', 'Del'],
])('writes %s as %s on macOS and %s elsewhere', (keys, mac, other) => {
  expect([formatShortcutKeys({ keys }, true), formatShortcutKeys({ keys }, false)]).toEqual([mac, other]);
});
