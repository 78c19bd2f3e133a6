/*
 * Renders 60 cards through the hook and scrolls the list, to check that the second batch comes
 * only near the end.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { useCardsAsScrolled } from './useCardsAsScrolled';

const CARDS = Array.from({ length: 60 }, (_, index) => `Card ${index}`);

function Cards() {
  const { drawnCount, drawMore } = useCardsAsScrolled(CARDS.length);
  return (
    <ul onScroll={drawMore}>
      {CARDS.slice(0, drawnCount).map((name) => (
        <li key={name}>{name}</li>
      ))}
    </ul>
  );
}

it('draws the rest of a long list once its end comes near', () => {
  render(<Cards />);
  const list = screen.getByRole('list');
  // The test DOM lays nothing out, so the sizes that the hook compares are set by hand.
  Object.defineProperties(list, { clientHeight: { value: 500 }, scrollHeight: { value: 4000 } });
  const countAt = (scrollTop: number) => {
    fireEvent.scroll(list, { target: { scrollTop } });
    return screen.getAllByRole('listitem').length;
  };

  expect(countAt(1000)).toBe(48);
  // 3100 + 2 × 500 passes 4000, so the count grows to 96, and the slice ends at 60.
  expect(countAt(3100)).toBe(60);
});
