/** Runs every sync engine at once. None is built. */
export function syncAllNow(): void {}
