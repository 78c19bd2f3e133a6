/*
 * Renders a three-line text whose middle line is empty and counts the painted bars in each line
 * mode.
 */
import { render } from '@testing-library/react';
import { expect, test } from 'vitest';
import { TextNodeView } from './TextNodeView';

test.each([
  ['fit', 2],
  ['full', 3],
] as const)('an empty line has a bar only where the bars make one surface: %s', (mode, count) => {
  const { container } = render(
    <TextNodeView
      text={'Holy, **holy**\n\nLord'}
      width={800}
      height={400}
      lineBackground={{ isEnabled: true, mode, color: '#aa0000' }}
    />,
  );
  const bars = container.querySelectorAll(
    '[data-line-bar-layer] [data-text-content] > span[style*="background"]',
  );

  // The layer must still hold all the text, blank line included, or its bars would drift from the
  // readable words.
  expect(bars).toHaveLength(count);
  expect(container.querySelector('[data-line-bar-layer]')?.textContent).toBe('Holy, holy\n\nLord');
});
