/** Runs once a burst of changes has gone quiet, and at the latest `longestMs` after its first change. */
export function createBurstTimer(
  run: () => void,
  { quietMs, longestMs }: { quietMs: number; longestMs: number },
) {
  let quiet: NodeJS.Timeout | undefined;
  let ceiling: NodeJS.Timeout | undefined;

  function cancel(): void {
    clearTimeout(quiet);
    clearTimeout(ceiling);
    ceiling = undefined;
  }

  function end(): void {
    cancel();
    run();
  }

  return {
    noteChange(): void {
      clearTimeout(quiet);
      quiet = setTimeout(end, quietMs).unref();
      ceiling ??= setTimeout(end, longestMs).unref();
    },
    cancel,
  };
}
