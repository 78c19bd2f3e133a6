/** How long a replacement must have been on screen before the dead window under it closes. */
export const REPLACEMENT_SETTLE_MS = 500;
export const DEAD_OUTPUT_BACKSTOP_MS = 5 * 60_000;

interface OutputFacts {
  id: number;
  displayId: number | null;
  deadSince: number | null;
  shownAt: number | null;
}

export interface DeadOutputFacts {
  outputs: readonly OutputFacts[];
  /** When the workspace finished loading again after a death. */
  controlLoadedAt: number | null;
  /** When the reloaded workspace said that it has opened every output it wants. */
  outputsReconnectedAt: number | null;
  isQuitting: boolean;
  now: number;
}

/** The output windows left behind by a dead page that can close now without flashing the desktop on a projector. */
export function selectDeadOutputWindowsToClose(facts: DeadOutputFacts): number[] {
  if (facts.isQuitting) return [];
  return facts.outputs.filter((output) => canClose(output, facts)).map(({ id }) => id);
}

function canClose({ deadSince, displayId }: OutputFacts, facts: DeadOutputFacts): boolean {
  const { outputs, controlLoadedAt, outputsReconnectedAt, now } = facts;
  if (deadSince === null || controlLoadedAt === null || controlLoadedAt < deadSince) return false;
  if (now - controlLoadedAt >= DEAD_OUTPUT_BACKSTOP_MS) return true;

  const hasSettled = (time: number | null) => time !== null && now - time >= REPLACEMENT_SETTLE_MS;
  const replacements = outputs.filter(
    (other) => other.deadSince === null && displayId !== null && other.displayId === displayId,
  );
  if (replacements.length > 0) return replacements.some(({ shownAt }) => hasSettled(shownAt));

  return (
    outputsReconnectedAt !== null && outputsReconnectedAt >= deadSince && hasSettled(outputsReconnectedAt)
  );
}
