/** Chooses Command or Control as the command key, and where the window's own buttons are. */
export const isMacPlatform = navigator.userAgent.includes('Macintosh');

export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}
