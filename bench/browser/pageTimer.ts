import type { Page } from '@playwright/test';

/**
 * By the page's own clock: from the next `eventType` until the frame in which `isDone` first holds.
 * `isDone` is an expression that the page evaluates.
 */
export async function msUntilDrawn(
  page: Page,
  eventType: string,
  act: () => Promise<unknown>,
  isDone: string,
): Promise<number> {
  await page.evaluate(`void (window.timing = new Promise((resolve) => {
    addEventListener('${eventType}', ({ timeStamp }) => {
      const look = () => (${isDone}) ? resolve(performance.now() - timeStamp) : requestAnimationFrame(look);
      requestAnimationFrame(look);
    }, { once: true, capture: true });
  }))`);

  await act();
  return Number(await page.evaluate('window.timing'));
}

export const firstCardHas = (text: string) =>
  `document.querySelector('[data-browser-card]')?.ariaLabel.includes(${JSON.stringify(text)})`;
