import { create } from 'zustand';

const KEPT_CODES = 3;

interface ErrorCodeLog {
  /** The codes of the errors last shown to the operator, newest first. */
  entries: Array<{ code: string; timestamp: number; source: string }>;
  record(code: string | undefined, source?: string): void;
  clear(): void;
}

export const useErrorCodeLog = create<ErrorCodeLog>((set) => ({
  entries: [],

  record(code, source = 'unknown') {
    if (!code?.trim()) return;

    const entry = { code: code.trim(), timestamp: Date.now(), source };
    set(({ entries }) => ({ entries: [entry, ...entries].slice(0, KEPT_CODES) }));
  },

  clear: () => set({ entries: [] }),
}));
