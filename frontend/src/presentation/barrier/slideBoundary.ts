const listeners = new Set<() => void>();

/** For changes that must not show in the middle of a slide, such as render quality. */
export function onSlideBoundary(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Follows every flip and every direct commit, in the same turn. */
export function announceSlideBoundary(): void {
  for (const listener of listeners) listener();
}
