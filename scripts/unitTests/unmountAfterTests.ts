import { afterEach } from 'vitest';

// The testing library unmounts what a test has rendered if it finds this. A timer of a component that is left mounted can
// fire after the page is gone, and fail the whole run.
Object.assign(globalThis, { afterEach });
