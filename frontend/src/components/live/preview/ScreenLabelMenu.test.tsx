/*
 * Checks that the way the label menu is opened decides whether its first item takes the focus.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { ScreenLabelMenu } from './ScreenLabelMenu';

// The number is the click's detail: browsers report 0 for a click made with the keyboard and the
// click count for one made with the mouse.
test.each([
  ['the mouse, and leaves the keys to the service', 1],
  ['the keyboard, and has the focus', 0],
])('the menu that clears layers opens by %s', async (_, detail) => {
  render(<ScreenLabelMenu label="Audience" screenId="MAIN" position="top-left" isLarge />);
  fireEvent.click(screen.getByRole('button', { name: 'Audience' }), { detail });

  const clearAll = await screen.findByRole('menuitem', { name: 'Clear all' });
  // One comparison covers both rows: focus is required for 0 and forbidden for 1.
  expect(document.activeElement === clearAll).toBe(detail === 0);
});
