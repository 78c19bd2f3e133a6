import { create } from 'zustand';

const HISTORY_LIMIT = 25;
/** Changes closer together than this, such as a drag or a typed title, undo as one step. */
const BURST_MS = 500;

interface UndoableTimeline {
  slides: unknown;
  groups: unknown;
  timelineOrder: unknown;
  _version: number;
}

interface TimelineStore<State> {
  getState(): State;
  setState(change: (state: State) => State): void;
  subscribe(listener: (state: State, previous: State) => void): () => void;
}

export interface HistoryHooks<Timeline extends UndoableTimeline> {
  slidesToRestore(remembered: Timeline, present: Timeline): Timeline['slides'];
  groupsToRestore(remembered: Timeline, present: Timeline): Timeline['groups'];
  onRestored(replaced: Timeline): void;
}

/** Puts a remembered timeline back, and answers the step that returns to the one it replaced. */
type Step = () => Step;

interface TimelineHistory {
  pastStates: Step[];
  futureStates: Step[];
  /** The timeline before the burst of changes that is still under way. */
  held: Step | null;
  isTracking: boolean;
}

export const useTimelineHistory = create<TimelineHistory>(() => ({
  pastStates: [],
  futureStates: [],
  held: null,
  isTracking: true,
}));

const { getState: getHistory, setState: setHistory } = useTimelineHistory;
let burstTimer: ReturnType<typeof setTimeout> | undefined;

/** Starts recording the store's timeline. */
export function attachTimelineHistory<State extends { timeline: UndoableTimeline }>(
  store: TimelineStore<State>,
  hooks?: HistoryHooks<State['timeline']>,
): () => void {
  function stepTo(remembered: State['timeline']): Step {
    return () => {
      const replaced = store.getState().timeline;
      const { timelineOrder, _version } = remembered;
      const slides = hooks?.slidesToRestore(remembered, replaced) ?? remembered.slides;
      const groups = hooks?.groupsToRestore(remembered, replaced) ?? remembered.groups;

      runWithoutTimelineHistory(() => {
        store.setState((state) => ({
          ...state,
          timeline: { ...state.timeline, slides, groups, timelineOrder, _version },
        }));
      });
      hooks?.onRestored(replaced);
      return stepTo(replaced);
    };
  }

  return store.subscribe((state, previous) => {
    const { isTracking, held } = getHistory();
    if (!isTracking || state.timeline._version === previous.timeline._version) return;

    if (!held) setHistory({ held: stepTo(previous.timeline) });
    clearTimeout(burstTimer);
    burstTimer = setTimeout(commitPendingTimelineHistory, BURST_MS);
  });
}

/** Ends the burst under way, so that the next change is a step of its own. */
export function commitPendingTimelineHistory(): void {
  clearTimeout(burstTimer);

  const { held, pastStates } = getHistory();
  if (!held) return;
  setHistory({ pastStates: [...pastStates, held].slice(-HISTORY_LIMIT), futureStates: [], held: null });
}

export function canUndoTimeline(history = getHistory()): boolean {
  return history.held !== null || history.pastStates.length > 0;
}

export function canRedoTimeline(history = getHistory()): boolean {
  return history.held === null && history.futureStates.length > 0;
}

export function undoTimeline(): void {
  commitPendingTimelineHistory();

  const { pastStates, futureStates } = getHistory();
  const step = pastStates.at(-1);
  if (step) setHistory({ pastStates: pastStates.slice(0, -1), futureStates: [...futureStates, step()] });
}

export function redoTimeline(): void {
  commitPendingTimelineHistory();

  const { pastStates, futureStates } = getHistory();
  const step = futureStates.at(-1);
  if (step) setHistory({ pastStates: [...pastStates, step()], futureStates: futureStates.slice(0, -1) });
}

export function clearTimelineHistory(): void {
  clearTimeout(burstTimer);
  setHistory({ pastStates: [], futureStates: [], held: null });
}

/**
 * Puts all that has been done so far out of an undo's reach. Answers the function that takes the last step back all the
 * same, as a change of its own.
 */
export function sealTimelineHistory(): () => void {
  commitPendingTimelineHistory();
  const step = getHistory().pastStates.at(-1);
  clearTimelineHistory();

  return () => {
    commitPendingTimelineHistory();
    if (step) setHistory({ pastStates: [...getHistory().pastStates, step()], futureStates: [] });
  };
}

export function pauseTimelineHistory(): void {
  setHistory({ isTracking: false });
}

export function resumeTimelineHistory(): void {
  setHistory({ isTracking: true });
}

/** Runs a synchronous change that the operator did not make and so should not be able to undo. */
export function runWithoutTimelineHistory<Result>(change: () => Result): Result {
  const { isTracking } = getHistory();

  pauseTimelineHistory();
  try {
    return change();
  } finally {
    setHistory({ isTracking });
  }
}
