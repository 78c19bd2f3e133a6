/** Chooses Command or Control as the command key, and where the window's own buttons are. */
export const isMacPlatform = navigator.userAgent.includes('Macintosh');

/** Whether the platform's key for shortcuts is down. */
export function isCommandKeyHeld({ metaKey, ctrlKey }: Pick<KeyboardEvent, 'metaKey' | 'ctrlKey'>): boolean {
  return isMacPlatform ? metaKey : ctrlKey;
}

export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}
