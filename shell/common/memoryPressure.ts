/** As long as this much memory pressure lasts, a browser fills half of its usual room with decoded pictures. */
export const FRUGAL_LEVEL = 'moderate';

/**
 * The levels to announce in turn, so that a browser drops all decoded pictures that no screen draws. Under the first it
 * would keep no new ones either, not even those made ready for the next slide.
 */
export const RELEASING_LEVELS = ['critical', FRUGAL_LEVEL] as const;
