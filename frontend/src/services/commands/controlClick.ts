import { isMacPlatform } from '@/utils/platform';

/**
 * Control-click is the right click of a Mac, which reports the left button for it. A hand that slips while it opens a card's
 * menu must not drag the card, or show it.
 */
export function takeControlClickAsRightClick(): () => void {
  const listening = new AbortController();

  function correctButton(event: PointerEvent): void {
    if (event.ctrlKey && event.button === 0) Object.defineProperty(event, 'button', { value: 2 });
  }

  if (isMacPlatform)
    window.addEventListener('pointerdown', correctButton, { capture: true, signal: listening.signal });
  return () => listening.abort();
}
