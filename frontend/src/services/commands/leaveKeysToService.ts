import type { MouseEvent } from 'react';

/** For a mouse press: the control takes no focus, and a search field gives it up, so the next key steps the service. */
export function leaveKeysToService(event: MouseEvent): void {
  event.preventDefault();
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
