/*
 * Keeps undo and redo for the post editor as plain values: each function returns a history, and
 * the caller must keep the result. pushEdit puts the replaced edit into `past` and empties
 * `future`. Between startGesture and endGesture it leaves `past` alone, so a drag adds one step
 * when it ends. Undo closes an open gesture first, so it also works in the middle of a drag.
 */
import { type PostEdit, sameEdit } from './postEdit';

const MOST_STEPS = 100;
/** Changes of one kind that follow each other this closely are undone together. */
const BURST_MS = 1000;

/** A plain value that is never changed itself. */
export interface EditHistory {
  /**
   * The nearest step to undo is the last one here, whereas the nearest step to redo is the first
   * in `future`.
   */
  past: readonly PostEdit[];
  present: PostEdit;
  future: readonly PostEdit[];
  burst: { key: string; atMs: number } | null;
  /** What a drag began with. */
  gestureStart: PostEdit | null;
}

export function startHistory(present: PostEdit): EditHistory {
  return { past: [], present, future: [], burst: null, gestureStart: null };
}

const remember = (past: readonly PostEdit[], edit: PostEdit) => [...past, edit].slice(-MOST_STEPS);

export function pushEdit(history: EditHistory, next: PostEdit, atMs: number, key?: string): EditHistory {
  const { past, present, burst, gestureStart } = history;
  if (sameEdit(present, next)) return history;

  // The time runs from the latest change, not the first: edits with one key at 0, 900 and 1800 ms
  // all join, as each is within 1000 ms of the one before.
  const joinsBurst = key !== undefined && burst?.key === key && atMs - burst.atMs <= BURST_MS;
  return {
    past: joinsBurst || gestureStart ? past : remember(past, present),
    present: next,
    future: [],
    burst: key === undefined ? null : { key, atMs },
    gestureStart,
  };
}

export function startGesture(history: EditHistory): EditHistory {
  // A second start while a gesture is open keeps the first starting point.
  return history.gestureStart ? history : { ...history, burst: null, gestureStart: history.present };
}

/** The whole gesture becomes one step. */
export function endGesture(history: EditHistory): EditHistory {
  const { past, present, gestureStart } = history;
  if (!gestureStart) return history;

  const hasMoved = !sameEdit(gestureStart, present);
  return { ...history, past: hasMoved ? remember(past, gestureStart) : past, gestureStart: null };
}

export const canUndo = ({ past, gestureStart }: EditHistory) => past.length > 0 || gestureStart !== null;

export function undoEdit(history: EditHistory): EditHistory {
  const { past, present, future } = endGesture(history);
  const before = past.at(-1);
  if (!before) return endGesture(history);
  // startHistory also clears the burst, so typing right after an undo begins a step of its own.
  return { ...startHistory(before), past: past.slice(0, -1), future: [present, ...future] };
}

export function redoEdit(history: EditHistory): EditHistory {
  const [next, ...future] = history.future;
  if (!next) return history;
  return { ...startHistory(next), past: remember(history.past, history.present), future };
}

/**
 * The change goes through every stored edit, because otherwise an undo would bring back a state
 * from before it.
 */
export function mapHistory(history: EditHistory, change: (edit: PostEdit) => PostEdit): EditHistory {
  return {
    ...history,
    past: history.past.map(change),
    present: change(history.present),
    future: history.future.map(change),
    gestureStart: history.gestureStart && change(history.gestureStart),
  };
}

/**
 * Moves an edit onto a newer copy of its post: what the operator had changed stays, and everything else becomes what the
 * other computer made of it.
 */
export function rebaseEdit(edit: PostEdit, before: PostEdit, newer: PostEdit): PostEdit {
  // Compared as JSON, so that a nested value such as wordsAt counts by its content and not by its
  // identity.
  const kept = Object.entries(edit).filter(
    ([field, value]) => JSON.stringify(value) !== JSON.stringify(Reflect.get(before, field)),
  );
  // A field the operator cleared is missing from the edit, so the entries above cannot show it.
  // Without this step the newer copy's value would come back.
  const dropped = Object.keys(before).filter((field) => !(field in edit));
  const rebased = { ...newer, ...Object.fromEntries(kept) };
  for (const field of dropped) Reflect.deleteProperty(rebased, field);
  return rebased;
}
