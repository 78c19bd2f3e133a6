/*
 * Gathers performance figures in memory: calls per IPC channel, frames per output and samples of
 * the heap. Each record method reads the current state, builds a new object for the key it touches
 * and sets it, so subscribers notice the change while other keys keep their objects. Calls are
 * stored as sums, so a mean is totalDuration divided by count.
 */
import { create } from 'zustand';

/** An hour, at the monitor's pace. */
const MAX_MEMORY_SAMPLES = 720;

interface IpcMetrics {
  count: number;
  totalDuration: number;
  errorCount: number;
}

interface FrameMetrics {
  framesReceived: number;
  framesDropped: number;
  outOfOrderFrames: number;
  averageLatency: number;
  lastFrameTime: number;
}

interface HeapFigures {
  usedJSHeapSize: number;
  totalJSHeapSize: number;
  jsHeapSizeLimit: number;
}

interface PerformanceStore {
  ipcMetrics: Record<string, IpcMetrics>;
  frameMetrics: Record<string, FrameMetrics>;
  memoryHistory: Array<HeapFigures & { timestamp: number }>;
  startTime: number;
  recordIPCCall(channel: string, durationMs: number, failed?: boolean): void;
  recordFrameReceived(output: string, intervalMs: number): void;
  recordFrameDropped(output: string): void;
  recordOutOfOrderFrame(output: string): void;
  sampleMemory(): void;
  reset(): void;
}

/**
 * Starting figures for a key met for the first time. They are shared, so updates copy them and
 * never write to them.
 */
const NO_CALLS: IpcMetrics = { count: 0, totalDuration: 0, errorCount: 0 };
const NO_FRAMES: FrameMetrics = {
  framesReceived: 0,
  framesDropped: 0,
  outOfOrderFrames: 0,
  averageLatency: 0,
  lastFrameTime: 0,
};

/**
 * A function rather than a constant, so that a reset takes the time of the reset as its start.
 */
const nothingMeasured = () => ({
  ipcMetrics: {},
  frameMetrics: {},
  memoryHistory: [],
  startTime: Date.now(),
});

export const usePerformanceStore = create<PerformanceStore>((set, get) => {
  // `change` gets the figures as they were and returns only the fields it alters; the others are
  // carried over.
  function updateFrames(output: string, change: (frames: FrameMetrics) => Partial<FrameMetrics>): void {
    const { frameMetrics } = get();
    const frames = frameMetrics[output] ?? NO_FRAMES;
    set({ frameMetrics: { ...frameMetrics, [output]: { ...frames, ...change(frames) } } });
  }

  return {
    ...nothingMeasured(),

    recordIPCCall(channel, durationMs, failed = false) {
      const { ipcMetrics } = get();
      // A failed call counts in all three figures, its duration included.
      const { count, totalDuration, errorCount } = ipcMetrics[channel] ?? NO_CALLS;
      const calls = {
        count: count + 1,
        totalDuration: totalDuration + durationMs,
        errorCount: errorCount + Number(failed),
      };
      set({ ipcMetrics: { ...ipcMetrics, [channel]: calls } });
    },

    // The first interval is taken as it is, since averaging it with 0 would start far too low.
    // After that a new one weighs a tenth: 20 followed by 30 gives 18 + 3 = 21.
    recordFrameReceived: (output, intervalMs) =>
      updateFrames(output, ({ framesReceived, averageLatency }) => ({
        framesReceived: framesReceived + 1,
        averageLatency: framesReceived === 0 ? intervalMs : averageLatency * 0.9 + intervalMs * 0.1,
        lastFrameTime: Date.now(),
      })),

    recordFrameDropped: (output) =>
      updateFrames(output, (frames) => ({ framesDropped: frames.framesDropped + 1 })),

    recordOutOfOrderFrame: (output) =>
      updateFrames(output, (frames) => ({ outOfOrderFrames: frames.outOfOrderFrames + 1 })),

    sampleMemory() {
      // `performance.memory` is not standard and is absent in some engines; no sample is taken
      // there.
      if (!performance.memory) return;

      const { usedJSHeapSize, totalJSHeapSize, jsHeapSizeLimit } = performance.memory;
      const sample = { usedJSHeapSize, totalJSHeapSize, jsHeapSizeLimit, timestamp: Date.now() };
      // The negative slice keeps the newest samples, so the 721st pushes out the first.
      set({ memoryHistory: [...get().memoryHistory, sample].slice(-MAX_MEMORY_SAMPLES) });
    },

    reset: () => set(nothingMeasured()),
  };
});
