/** Fetches again the service's online verses that are due. There are no online translations yet. */
export function refreshStaleScriptureIfReady(_reason: 'deck-open' | 'pull'): void {}
