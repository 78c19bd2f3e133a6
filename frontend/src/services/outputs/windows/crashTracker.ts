const LOSS_LIMIT = 3;
const LOSS_WINDOW_MS = 30_000;

const lossTimes = new Map<string, number[]>();

/** Notes that an output's window was found gone. Its third loss within 30 seconds should turn it off. */
export function recordCrash(outputId: string): { shouldDisable: boolean } {
  const now = Date.now();
  const recent = [...(lossTimes.get(outputId) ?? []), now].filter((time) => now - time <= LOSS_WINDOW_MS);
  const shouldDisable = recent.length >= LOSS_LIMIT;

  // An output that the operator turns on again starts with a clean record.
  lossTimes.set(outputId, shouldDisable ? [] : recent);
  return { shouldDisable };
}
