const MAX_STEPS = 50;
const MERGE_WINDOW_MS = 500;

export interface History<Snapshot> {
  undo: readonly Snapshot[];
  redo: readonly Snapshot[];
  /** When the newest step last took a change; null once it takes no more. */
  lastPushAt: number | null;
}

export const EMPTY_HISTORY: History<never> = { undo: [], redo: [], lastPushAt: null };

/**
 * How a change enters the history. "merge" joins changes that follow each other closely, "own" is a step
 * by itself, and "continue" adds to the newest step however late it comes.
 */
export type StepKind = 'merge' | 'own' | 'continue';

export function recordStep<Snapshot>(
  history: History<Snapshot>,
  before: Snapshot,
  kind: StepKind,
  now: number,
): History<Snapshot> {
  const isRecent = history.lastPushAt !== null && now - history.lastPushAt < MERGE_WINDOW_MS;
  const joins = history.undo.length > 0 && (kind === 'continue' || (kind === 'merge' && isRecent));

  return {
    undo: joins ? history.undo : [...history.undo, before].slice(-MAX_STEPS),
    redo: [],
    lastPushAt: kind === 'merge' ? now : null,
  };
}

/** One step back or forward; nothing when there is none. */
export function travel<Snapshot>(
  history: History<Snapshot>,
  direction: 'undo' | 'redo',
  current: Snapshot,
): { history: History<Snapshot>; snapshot: Snapshot } | undefined {
  const snapshot = history[direction].at(-1);
  if (snapshot === undefined) return undefined;

  const opposite = direction === 'undo' ? 'redo' : 'undo';
  const lists = { [direction]: history[direction].slice(0, -1), [opposite]: [...history[opposite], current] };
  return { snapshot, history: { ...history, ...lists, lastPushAt: null } };
}
