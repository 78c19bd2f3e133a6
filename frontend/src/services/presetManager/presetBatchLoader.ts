import { createRendererLogger } from '@/utils/logger';

const BATCH_SIZE = 10;
const DEBOUNCE_MS = 100;

const log = createRendererLogger('PresetBatchLoader');

export interface PresetBatchLoader {
  registerPreset(id: string): void;
  unregisterPreset(id: string): void;
  /** Drops what has not been begun. */
  stop(): void;
}

/** Loads the documents behind the cards a few at a time, so that a large library does not hold up its window. */
export function createPresetBatchLoader(load: (id: string) => Promise<unknown>): PresetBatchLoader {
  const pending = new Set<string>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isRunning = false;

  // Each batch is taken from what is pending by then, so a card that comes during a run is served by it.
  async function run() {
    if (isRunning) return;

    isRunning = true;
    for (let index = 0; pending.size > 0; index++) {
      const batch = [...pending].slice(0, BATCH_SIZE);
      for (const id of batch) pending.delete(id);

      log.info('Batch loading presets:', { index, size: batch.length });
      await Promise.all(
        batch.map((id) => load(id).catch((error) => log.error('Failed to batch load presets:', error))),
      );
    }
    isRunning = false;
  }

  return {
    registerPreset(id) {
      pending.add(id);
      clearTimeout(timer);
      timer = setTimeout(run, DEBOUNCE_MS);
    },
    unregisterPreset(id) {
      pending.delete(id);
    },
    stop() {
      clearTimeout(timer);
      pending.clear();
    },
  };
}
