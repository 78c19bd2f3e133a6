import { ChangeListeners } from '@shared/utils/ChangeListeners';

const listeners = new ChangeListeners();

/** For changes that must not show in the middle of a slide, such as render quality. */
export function onSlideBoundary(listener: () => void): () => void {
  return listeners.add(listener);
}

/** Follows every flip and every direct commit, in the same turn. */
export function announceSlideBoundary(): void {
  listeners.notify();
}
