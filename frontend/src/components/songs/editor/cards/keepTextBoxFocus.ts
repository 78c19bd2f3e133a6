import type { MouseEvent } from 'react';

/** A text box commits when it loses the focus, which can move the pressed control away before its click. */
export function keepTextBoxFocus(event: MouseEvent): void {
  if (document.activeElement instanceof HTMLTextAreaElement) event.preventDefault();
}
