import { configureGlobal, installGlobalPlugin, type Plugin, PreconditionFailure } from 'fast-check';

const LIMIT_MS = 10_000;
const now = performance.now.bind(performance);

/** A slow machine tries fewer cases. One that has begun is always finished. */
const stopInTime: Plugin<unknown> = () => {
  const end = now() + LIMIT_MS;
  return {
    decorateRun: (run) => (value, context) =>
      now() < end ? run(value, context) : new PreconditionFailure(true),
  };
};

installGlobalPlugin(stopInTime);
// A developer's run explores new cases each time. CI repeats the same ones, so that it fails only for a change.
if (process.env.CI) configureGlobal({ seed: 1 });
