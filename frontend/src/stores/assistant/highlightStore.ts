import { create } from 'zustand';

interface AssistantHighlight {
  /** The control that glows. */
  target: Element | null;
  /** From where the light flies to it. */
  lastTarget: Element | null;
  /** How long it glows. 0 means until it is cleared. */
  durationMs: number;
  /** Changes with every request, so that the same control can be pointed out again. */
  flight: number;
  landed: boolean;
  showAt(target: Element, durationMs: number): void;
  markLanded(): void;
  clear(): void;
}

/** What the assistant points at. */
export const useHighlightStore = create<AssistantHighlight>((set) => ({
  target: null,
  lastTarget: null,
  durationMs: 0,
  flight: 0,
  landed: false,

  showAt: (target, durationMs) =>
    set((last) => ({
      target,
      lastTarget: last.target,
      durationMs,
      flight: last.flight + 1,
      landed: false,
    })),
  markLanded: () => set({ landed: true }),
  clear: () => set({ target: null, lastTarget: null, landed: false }),
}));
