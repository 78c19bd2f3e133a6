/** The refusal to write over a saved service that this page has never seen. */
export class SavedTimelineNotLoadedError extends Error {
  override readonly name = 'SavedTimelineNotLoadedError';

  constructor(readonly operation: 'save' | 'clear') {
    super(`Cannot ${operation} the timeline before the saved service has been loaded`);
  }
}

type Reopen = () => Promise<unknown>;

let loaded = false;
let reopen: Reopen | null = null;

export function markSavedTimelineLoaded(): void {
  loaded = true;
}

export function isSavedTimelineLoaded(): boolean {
  return loaded;
}

/** After a failed load: the action that tries again, which runs before every save until it is withdrawn. */
export function setSavedTimelineReopen(action: Reopen | null): void {
  reopen = action;
}

export async function reopenSavedTimelineIfOwed(): Promise<void> {
  await reopen?.();
}
