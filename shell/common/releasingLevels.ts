/**
 * The levels of memory pressure to announce, in turn. The first empties a browser's caches, but as long as it lasts the
 * browser keeps nothing that it has decoded. Under the second it may fill half of its usual room.
 */
export const RELEASING_LEVELS = ['critical', 'moderate'] as const;
