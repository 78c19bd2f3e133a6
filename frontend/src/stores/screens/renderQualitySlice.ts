/*
 * Works out a render quality level for each active output and sends it to the display that the
 * output is on. A change of setting is patched into the store first, then compared with what was
 * last applied and sent. Differences go out at once when no show is live; otherwise they are
 * staged and sent at the next slide boundary. What was last sent is remembered outside the store,
 * in variables that belong to one created slice.
 */
import { isRenderQualityLevel, type RenderQualityLevel } from '@shared/screens/renderQuality';
import { onSlideBoundary } from '@/stores/live/slideBoundary';
import { createRendererLogger } from '@/utils/logger';
import { slicePatcher } from '../slicePatcher';
import type { GetState, SetState } from '../unifiedState';
import { useDisplaysStore } from './displayOutputStore';

const logger = createRendererLogger('RenderQuality');

export type QualityLock = RenderQualityLevel | 'auto';

type LevelByOutput = Readonly<Record<string, RenderQualityLevel>>;

export interface RenderQualitySlice {
  /** Whether the program may lower the quality by itself. */
  autoAdjustEnabled: boolean;
  /** No entry means "auto". */
  outputQualityLocks: LevelByOutput;
  /** "auto" until the first step down. */
  currentAutoLevel: QualityLock;
  /**
   * The level last applied to each output. An entry stays when its output goes, so it does not
   * prove that a display has the level now.
   */
  effectiveQualityByOutput: LevelByOutput;
  /** Waits for the next slide, so that no change shows in the middle of one. */
  pendingQualityByOutput: LevelByOutput;
  setAutoAdjustEnabled(enabled: boolean): void;
  setOutputQualityLock(outputId: string, lock: QualityLock): void;
  requestAutoQualityLevel(level: RenderQualityLevel): void;
  commitPendingRenderQuality(): void;
  initRenderQuality(): void;
  /** After outputs have come, gone or moved to another display. */
  reapplyOutputQuality(): void;
}

interface Target {
  outputId: string;
  displayId: number;
}

/**
 * Active outputs without a display are left out, as there is nowhere to send their level.
 */
function targets(): Target[] {
  const outputs = useDisplaysStore.getState().getActiveOutputs();
  return outputs.flatMap(({ id, displayId }) => (displayId === null ? [] : { outputId: id, displayId }));
}

/**
 * Without a displayId the level is sent as the default. Nobody waits for the call, and a failure
 * is only logged.
 */
function send(level: RenderQualityLevel, displayId?: number): void {
  window.appAPI.screens
    .setOutputRenderQuality(level, displayId)
    .catch((error) => logger.warn('Could not send the render quality', error));
}

export function createRenderQualitySlice(
  set: SetState,
  get: GetState,
  isShowLive: () => boolean,
): RenderQualitySlice {
  const patch = slicePatcher(set, 'renderQuality');
  const slice = () => get().renderQuality;

  /** By output id. */
  const lastSentDisplay = new Map<string, number>();
  // Undefined differs from every level, so the first decision always sends the default.
  let lastSentDefault: RenderQualityLevel | undefined;

  // The automatic level is kept while automatic adjustment is off, and counts again as soon as it
  // is turned back on.
  function defaultLevel(): RenderQualityLevel {
    const { autoAdjustEnabled, currentAutoLevel } = slice();
    return autoAdjustEnabled && currentAutoLevel !== 'auto' ? currentAutoLevel : 'full';
  }

  // A lock wins over the automatic level, even when automatic adjustment is on.
  function resolvedLevel(outputId: string): RenderQualityLevel {
    const lock = slice().outputQualityLocks[outputId];
    return isRenderQualityLevel(lock) ? lock : defaultLevel();
  }

  // The level alone is not enough: an output that goes from display 2 to display 5 at an unchanged
  // "full" must still be sent, because display 5 has not been given it.
  function isOutOfDate({ outputId, displayId }: Target): boolean {
    const hasMoved = lastSentDisplay.get(outputId) !== displayId;
    return hasMoved || slice().effectiveQualityByOutput[outputId] !== resolvedLevel(outputId);
  }

  // Displays are looked up at the time of sending, not of staging. An output that moved in between
  // is sent to its present display, and one that has gone is skipped and not counted.
  function applyLevels(levels: LevelByOutput): number {
    patch(({ effectiveQualityByOutput }) => ({
      effectiveQualityByOutput: { ...effectiveQualityByOutput, ...levels },
      pendingQualityByOutput: {},
    }));

    let sent = 0;
    for (const { outputId, displayId } of targets()) {
      const level = levels[outputId];
      if (!level) continue;

      send(level, displayId);
      lastSentDisplay.set(outputId, displayId);
      sent += 1;
    }
    return sent;
  }

  /** Answers the number of levels that were sent now. */
  function decide(): number {
    // The default governs only displays without a level of their own, so it need not wait for a slide.
    if (defaultLevel() !== lastSentDefault) {
      lastSentDefault = defaultLevel();
      send(lastSentDefault);
    }

    // The whole set is worked out anew each time and replaces what was staged. If a lock is set
    // and taken off again within one slide, the output matches its effective level once more and
    // nothing is left to commit.
    const outOfDate = targets().filter(isOutOfDate);
    const levels = Object.fromEntries(outOfDate.map(({ outputId }) => [outputId, resolvedLevel(outputId)]));
    if (!isShowLive()) return applyLevels(levels);

    patch({ pendingQualityByOutput: levels });
    return 0;
  }

  // The patch must come first, because the decision reads the new values back from the store.
  function decideAfter(change: Partial<RenderQualitySlice>): void {
    patch(change);
    decide();
  }

  function commitPendingRenderQuality(): void {
    const levels = slice().pendingQualityByOutput;
    // Staged and sent can differ: with two levels staged and one output since unplugged, the log
    // shows 2 and 1.
    const staged = Object.keys(levels).length;
    if (staged === 0) return;

    const sent = applyLevels(levels);
    logger.info('Render quality committed at slide boundary', { staged, sent });
  }

  onSlideBoundary(commitPendingRenderQuality);

  return {
    autoAdjustEnabled: true,
    outputQualityLocks: {},
    currentAutoLevel: 'auto',
    effectiveQualityByOutput: {},
    pendingQualityByOutput: {},
    commitPendingRenderQuality,
    setAutoAdjustEnabled: (autoAdjustEnabled) => decideAfter({ autoAdjustEnabled }),
    requestAutoQualityLevel: (currentAutoLevel) => decideAfter({ currentAutoLevel }),

    setOutputQualityLock(outputId, lock) {
      // Taking the entry out is what "auto" means here, so the word itself is never stored as a
      // lock.
      const { [outputId]: _previous, ...others } = slice().outputQualityLocks;
      decideAfter({ outputQualityLocks: lock === 'auto' ? others : { ...others, [outputId]: lock } });
    },

    // Forgetting what was sent makes every target out of date, so all levels are decided again. In
    // a live show only the default goes out at once.
    initRenderQuality() {
      lastSentDefault = undefined;
      lastSentDisplay.clear();
      decide();
    },

    reapplyOutputQuality() {
      // The main process forgets the level of a display that is unplugged.
      const active = new Set(targets().map(({ outputId }) => outputId));
      // Without this, an output that comes back on the same display id with the same level would
      // look up to date and be sent nothing. It works only if this also runs while the output is
      // gone. Deleting from a Map during its own iteration is well defined.
      for (const outputId of lastSentDisplay.keys()) {
        if (!active.has(outputId)) lastSentDisplay.delete(outputId);
      }

      const count = decide();
      if (count > 0) logger.info('Render quality re-applied after display topology change', { count });
    },
  };
}
