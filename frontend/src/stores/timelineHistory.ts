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
  /** The remembered timeline with what has come since from elsewhere, and is still there. */
  withArrivals(remembered: Timeline, present: Timeline, ids: readonly string[]): Timeline;
  isSame(a: Timeline, b: Timeline): boolean;
  slidesToRestore(remembered: Timeline, present: Timeline): Timeline['slides'];
  groupsToRestore(remembered: Timeline, present: Timeline): Timeline['groups'];
  onRestored(replaced: Timeline): void;
}

/** Puts a remembered timeline back, and answers the step that returns to the one it replaced. */
type Step = () => { back: Step; hasChanged: boolean };

/** Takes back what was changed elsewhere along with a step, and answers what does it once more. */
export type Companion = () => Companion;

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
const companions = new WeakMap<Step, Companion[]>();
/** When each item came that is no edit of the operator's. */
const arrivals = new Map<string, number>();
let moment = 0;
let burstTimer: ReturnType<typeof setTimeout> | undefined;

/** Starts recording the store's timeline. */
export function attachTimelineHistory<State extends { timeline: UndoableTimeline }>(
  store: TimelineStore<State>,
  hooks?: HistoryHooks<State['timeline']>,
): () => void {
  function stepTo(remembered: State['timeline']): Step {
    const rememberedAt = markMoment();

    return () => {
      const replaced = store.getState().timeline;
      const wanted = hooks?.withArrivals(remembered, replaced, arrivedSince(rememberedAt)) ?? remembered;
      const { timelineOrder, _version } = wanted;
      const slides = hooks?.slidesToRestore(wanted, replaced) ?? wanted.slides;
      const groups = hooks?.groupsToRestore(wanted, replaced) ?? wanted.groups;

      runWithoutTimelineHistory(() => {
        store.setState((state) => ({
          ...state,
          timeline: { ...state.timeline, slides, groups, timelineOrder, _version },
        }));
      });
      hooks?.onRestored(replaced);
      return { back: stepTo(replaced), hasChanged: !hooks?.isSame(replaced, store.getState().timeline) };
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
  move('pastStates', 'futureStates');
}

export function redoTimeline(): void {
  commitPendingTimelineHistory();
  move('futureStates', 'pastStates');
}

type Stack = 'pastStates' | 'futureStates';

/** Passes by steps that only something from elsewhere has made, which stays. */
function move(from: Stack, to: Stack): void {
  while (getHistory()[from].length > 0 && !moveStep(from, to));
}

function moveStep(from: Stack, to: Stack): boolean {
  const history = getHistory();
  const step = history[from].at(-1);
  if (!step) return false;

  const { back, hasChanged } = take(step);
  setHistory({ [from]: history[from].slice(0, -1), [to]: [...history[to], back] });
  return hasChanged;
}

/** Each answers false, and does nothing, once another step has been made since. */
export interface OwnStep {
  undo(): boolean;
  redo(): boolean;
}

/**
 * For an editor with an Undo of its own, so that the service's Undo does not bring back what was taken back there. Call the
 * answer once the change is complete.
 */
export function beginOwnStep(): () => OwnStep {
  commitPendingTimelineHistory();
  const stepBefore = getHistory().pastStates.at(-1);

  return () => {
    commitPendingTimelineHistory();
    const { pastStates } = getHistory();
    let step = pastStates.at(-2) === stepBefore ? pastStates.at(-1) : undefined;

    function turn(from: Stack, to: Stack): boolean {
      commitPendingTimelineHistory();
      if (!step || getHistory()[from].at(-1) !== step) return false;

      moveStep(from, to);
      step = getHistory()[to].at(-1);
      return true;
    }
    return {
      undo: () => turn('pastStates', 'futureStates'),
      redo: () => turn('futureStates', 'pastStates'),
    };
  };
}

function take(step: Step): ReturnType<Step> {
  const taken = step();
  const others = companions.get(step);
  if (others)
    companions.set(
      taken.back,
      others.toReversed().map((takeBack) => takeBack()),
    );
  return taken;
}

/** Call it right after a change of the timeline, for what was changed along with it. */
export function joinNewestStep(companion: Companion): void {
  const { held, pastStates } = getHistory();
  const step = held ?? pastStates.at(-1);
  if (step) companions.set(step, [...(companions.get(step) ?? []), companion]);
}

/** These items have come from elsewhere just now. An undo of older edits leaves them where they are. */
export function keepThroughUndo(itemIds: readonly string[]): void {
  const arrivedAt = markMoment();
  for (const id of itemIds) arrivals.set(id, arrivedAt);
}

/** For `arrivedSince`. */
export function markMoment(): number {
  moment += 1;
  return moment;
}

/** The items that have come from elsewhere after a moment, or since the program started. */
export function arrivedSince(mark = 0): string[] {
  return [...arrivals].flatMap(([id, arrivedAt]) => (arrivedAt > mark ? id : []));
}

export function clearTimelineHistory(): void {
  clearTimeout(burstTimer);
  arrivals.clear();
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
    if (step) setHistory({ pastStates: [...getHistory().pastStates, take(step).back], futureStates: [] });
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
