const resets: Array<() => void> = [];

/** Adds a slice's way back to its initial state to the store's `resetAll`. */
export function registerSliceReset(reset: () => void): void {
  resets.push(reset);
}

export function resetAllSlices(): void {
  for (const reset of resets) reset();
}
