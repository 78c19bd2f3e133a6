/*
 * Tries out `localStorage` on import and, if that throws, puts a storage in its place that lives
 * in memory and is lost with the page.
 */
import { createRendererLogger } from './logger';

declare global {
  var __localStoragePolyfilled: boolean | undefined;
}

const PROBE_KEY = '__storage_test__';

function createMemoryStorage(): Storage {
  const entries = new Map<string, string>();

  return {
    get length() {
      return entries.size;
    },
    key: (index) => [...entries.keys()][index] ?? null,
    getItem: (key) => entries.get(key) ?? null,
    // Values become strings, as in a real storage: 5 reads back as "5".
    setItem: (key, value) => void entries.set(key, String(value)),
    removeItem: (key) => void entries.delete(key),
    clear: () => entries.clear(),
  };
}

// Imported for its effect, ahead of every store, so that none of them meets a storage that refuses writes.
try {
  localStorage.setItem(PROBE_KEY, PROBE_KEY);
  localStorage.removeItem(PROBE_KEY);
} catch {
  // The built-in property has no setter, so a plain assignment would not replace it.
  Object.defineProperty(globalThis, 'localStorage', { value: createMemoryStorage(), configurable: true });
  globalThis.__localStoragePolyfilled = true;
  createRendererLogger('Polyfill:localStorage').warn(
    'Private browsing detected — settings will not persist across sessions',
  );
}
