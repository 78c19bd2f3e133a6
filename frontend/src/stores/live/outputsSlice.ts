import type { FrameSet, OutputFrame } from '@shared/frames/outputFrame';
import { emptyRoleMap, OUTPUT_ROLES, type OutputRole, type RoleMap } from '@shared/frames/outputRole';
import { type FrameTransitionPlan, planFrameTransition } from '@shared/frames/transitionPlan';
import { createRendererLogger } from '@/utils/logger';
import { slicePatcher } from '../slicePatcher';
import type { GetState, SetState } from '../unifiedState';

type Roles = ReadonlySet<OutputRole>;

/** Gets the id of the flip's main frame, else of its stream frame. */
type CommitCallback = (key: string) => void;

interface OutputsState {
  frames: RoleMap<OutputFrame | null>;
  staged: RoleMap<OutputFrame | null>;
  /** Set from a frame's staging until its cross-fade has ended. */
  transitionPlan: RoleMap<FrameTransitionPlan | null>;
  /** The roles that have painted their staged frame in the open cycle. */
  readyOutputs: Roles;
  /** The roles with an open window that takes part in the barrier. */
  registeredLocalOutputs: Roles;
  /** The roles that missed a hard timeout and have painted nothing since. The barrier doesn't wait for them. */
  deadOutputs: Roles;
  flipGeneration: number;
}

export interface OutputsSlice extends OutputsState {
  /** Opens a barrier cycle. Roles that are not in the set keep what they have staged. */
  setAllStagedFrames(frames: FrameSet): void;
  directCommitAllFrames(frames: FrameSet): void;
  /** One update, so that every surface swaps its layers in the same render. */
  executeFlip(): void;
  clearTransitionPlan(role: OutputRole): void;
  addReadyOutput(role: OutputRole): void;
  isBarrierComplete(): { complete: boolean; pending: OutputRole[] };
  markOutputsDead(roles: readonly OutputRole[]): void;
  clearOutputError(role: OutputRole): void;
  registerLocalOutput(role: OutputRole): void;
  unregisterLocalOutput(role: OutputRole): void;
  registerOnCommit(id: string, callback: CommitCallback): void;
  invokeOnCommitCallbacks(key: string): void;
}

const logger = createRendererLogger('Outputs');

const withRoles = (roles: Roles, ...added: OutputRole[]): Roles => new Set([...roles, ...added]);
const withoutRole = (roles: Roles, removed: OutputRole): Roles =>
  new Set([...roles].filter((role) => role !== removed));

function overlay(base: RoleMap<OutputFrame | null>, top: Partial<RoleMap<OutputFrame | null>>) {
  return {
    MAIN: top.MAIN ?? base.MAIN,
    STREAM: top.STREAM ?? base.STREAM,
    CONFIDENCE: top.CONFIDENCE ?? base.CONFIDENCE,
  };
}

export function commitKeyOf(staged: RoleMap<OutputFrame | null>): string | undefined {
  return (staged.MAIN ?? staged.STREAM)?.frameId;
}

export function createOutputsSlice(set: SetState, get: GetState): OutputsSlice {
  const patch = slicePatcher(set, 'outputs');
  const commitCallbacks = new Map<string, CommitCallback>();

  // A role stays registered until the last of its windows has gone.
  const windowCounts: RoleMap<number> = { MAIN: 0, STREAM: 0, CONFIDENCE: 0 };

  function countWindow(role: OutputRole, change: 1 | -1) {
    windowCounts[role] = Math.max(0, windowCounts[role] + change);
    const registeredLocalOutputs = new Set(OUTPUT_ROLES.filter((other) => windowCounts[other] > 0));
    patch(({ deadOutputs }) => ({
      registeredLocalOutputs,
      deadOutputs: registeredLocalOutputs.has(role) ? deadOutputs : withoutRole(deadOutputs, role),
    }));
    logger.live(change > 0 ? 'Output window connected' : 'Output window disconnected', { output: role });
  }

  return {
    frames: emptyRoleMap(),
    staged: emptyRoleMap(),
    transitionPlan: emptyRoleMap(),
    readyOutputs: new Set(),
    registeredLocalOutputs: new Set(),
    deadOutputs: new Set(),
    flipGeneration: 0,

    setAllStagedFrames: (taken) =>
      patch(({ frames, staged, transitionPlan }) => {
        const plans = { ...transitionPlan };
        for (const frame of Object.values(taken)) {
          plans[frame.output] = planFrameTransition(frames[frame.output], frame);
        }

        return {
          staged: overlay(staged, taken),
          transitionPlan: plans,
          readyOutputs: new Set(),
        };
      }),

    directCommitAllFrames: (committed) => patch(({ frames }) => ({ frames: overlay(frames, committed) })),

    executeFlip: () =>
      patch(({ frames, staged, flipGeneration }) => ({
        frames: overlay(frames, staged),
        staged: emptyRoleMap(),
        flipGeneration: flipGeneration + 1,
        readyOutputs: new Set(),
      })),

    clearTransitionPlan: (role) =>
      patch(({ transitionPlan, staged }) =>
        // With a frame staged, the plan already belongs to the next change.
        transitionPlan[role] && !staged[role]
          ? { transitionPlan: { ...transitionPlan, [role]: null } }
          : null,
      ),

    addReadyOutput: (role) => patch(({ readyOutputs }) => ({ readyOutputs: withRoles(readyOutputs, role) })),

    isBarrierComplete() {
      const { staged, registeredLocalOutputs, deadOutputs, readyOutputs } = get().outputs;
      const stagedRoles = OUTPUT_ROLES.filter((role) => staged[role]);
      const pending = stagedRoles.filter(
        (role) => registeredLocalOutputs.has(role) && !deadOutputs.has(role) && !readyOutputs.has(role),
      );

      return { complete: stagedRoles.length > 0 && pending.length === 0, pending };
    },

    markOutputsDead: (roles) =>
      patch(({ deadOutputs }) => ({ deadOutputs: withRoles(deadOutputs, ...roles) })),
    clearOutputError: (role) =>
      patch(({ deadOutputs }) =>
        deadOutputs.has(role) ? { deadOutputs: withoutRole(deadOutputs, role) } : null,
      ),
    registerLocalOutput: (role) => countWindow(role, 1),
    unregisterLocalOutput: (role) => countWindow(role, -1),

    registerOnCommit(id, callback) {
      commitCallbacks.delete(id);
      commitCallbacks.set(id, callback);
      logger.debug('Registered onCommit callback', { id });
    },

    invokeOnCommitCallbacks(key) {
      for (const [id, callback] of [...commitCallbacks]) {
        try {
          callback(key);
        } catch (error) {
          logger.error('onCommit callback error', error, { id });
        }
      }
    },
  };
}
