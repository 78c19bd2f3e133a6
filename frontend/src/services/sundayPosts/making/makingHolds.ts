let held = 0;
const idleListeners = new Set<() => void>();

/** Posts are being made, or soon will be, until the function that this gives is called. */
export function holdMaking(): () => void {
  let isHeld = true;
  held += 1;

  return () => {
    if (!isHeld) return;
    isHeld = false;
    held -= 1;
    if (held === 0) for (const listener of [...idleListeners]) listener();
  };
}

/** While they are, nobody is asked anything about posts. */
export const isMakingPosts = (): boolean => held > 0;

export function subscribeMakePostsIdle(listener: () => void): () => void {
  idleListeners.add(listener);
  return () => idleListeners.delete(listener);
}
