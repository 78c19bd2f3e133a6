/** How long a test waits for what must come. A slow machine may take its time, and the test's own limit is longer. */
export const PATIENCE_MS = 20_000;
