import { type UIEvent, useState } from 'react';

const CARDS_AT_ONCE = 48;

/** Draws the cards of a long list as it is scrolled: hundreds at once would hold up the page, which draws the screens too. */
export function useCardsAsScrolled(total: number) {
  const [drawnCount, setDrawnCount] = useState(CARDS_AT_ONCE);

  function drawMore({ currentTarget: { scrollTop, clientHeight, scrollHeight } }: UIEvent): void {
    if (drawnCount < total && scrollTop + 2 * clientHeight > scrollHeight)
      setDrawnCount(drawnCount + CARDS_AT_ONCE);
  }

  return { drawnCount, drawMore, startAfresh: () => setDrawnCount(CARDS_AT_ONCE) };
}
