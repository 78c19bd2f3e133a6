import { configureGlobal } from 'fast-check';

// A developer's run explores new cases each time. CI repeats the same ones, so that it fails only for a change.
if (process.env.CI) configureGlobal({ seed: 1 });
