/*
 * Fires a pointerdown with Control, with Command and with neither on a card, and reads which
 * button the card's own listener is told.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { takeControlClickAsRightClick } from './controlClick';

// isMacPlatform is a constant, so the user agent must be faked before the imports run.
vi.hoisted(() => vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Macintosh'));

test('what drags or selects by the left button leaves a Control-click on a Mac to the menu', () => {
  onTestFinished(takeControlClickAsRightClick());
  const buttons: number[] = [];
  const card = document.body.appendChild(document.createElement('button'));
  card.addEventListener('pointerdown', ({ button }) => buttons.push(button));

  for (const keys of [{ ctrlKey: true }, { metaKey: true }, {}])
    card.dispatchEvent(new PointerEvent('pointerdown', { ...keys, bubbles: true }));
  expect(buttons).toEqual([2, 0, 0]);
});
