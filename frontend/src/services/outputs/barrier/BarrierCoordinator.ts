import type { FrameSet } from '@shared/frames/outputFrame';
import { OUTPUT_ROLES, type OutputRole } from '@shared/frames/outputRole';
import { commitKeyOf } from '@/stores/live/outputsSlice';
import { announceSlideBoundary } from '@/stores/live/slideBoundary';
import { notify } from '@/stores/notifications/notify';
import { isCableRole, joinRoleLabels, RESTART_SCREEN_ADVICE } from '@/stores/screens/screenRoles';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportPipelineError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import {
  beginBarrierCycle,
  type CycleEnd,
  endBarrierCycle,
  shortFrameId,
  traceBarrierEvent,
} from './cycleTrace';

const SOFT_TIMEOUT_MS = 1000;
const HARD_TIMEOUT_MS = 5000;
const STALE_FRAME_MS = 500;

const logger = createRendererLogger('BarrierCoordinator');

const outputs = () => useUnifiedStore.getState().outputs;

/**
 * Makes a slide appear on every open output at the same moment: stages the frames, waits until each
 * window has painted its own out of sight, and then flips them all in one update.
 */
class BarrierCoordinator {
  private timers: ReturnType<typeof setTimeout>[] = [];

  /** Opens a cycle for the frames that change something. An open cycle is superseded, never flipped. */
  stageFrames(frames: FrameSet): void {
    const taken = this.takeChangedFrames(frames);
    const roles = OUTPUT_ROLES.filter((role) => taken[role]);
    if (roles.length === 0) return;

    beginBarrierCycle(roles, [...outputs().registeredLocalOutputs]);
    outputs().setAllStagedFrames(taken);
    this.giveDeadOutputsAnotherChance();

    this.clearAllTimeouts();
    this.timers = [
      setTimeout(() => this.handleSoftTimeout(), SOFT_TIMEOUT_MS),
      setTimeout(() => this.handleHardTimeout(), HARD_TIMEOUT_MS),
    ];
    this.checkAndExecuteFlip();
  }

  /** `frameId` guards against a late signal for a frame that has been superseded. */
  handleReadySignal(role: OutputRole, frameId?: string): void {
    const stagedId = outputs().staged[role]?.frameId;
    if (frameId && stagedId && frameId !== stagedId) return;

    if (!stagedId && !outputs().registeredLocalOutputs.has(role)) {
      logger.debug('No staged frame for output', { role });
      return;
    }

    outputs().addReadyOutput(role);
    traceBarrierEvent(`Coordinator.READY.${role}`, { frameId: shortFrameId(stagedId) });
    this.checkAndExecuteFlip();
  }

  checkAndExecuteFlip(): void {
    const { complete, pending } = outputs().isBarrierComplete();

    if (complete) this.executeFlip('all-ready');
    else logger.debug('Barrier not complete', { pending });
  }

  private takeChangedFrames(frames: FrameSet): FrameSet {
    const { frames: shown, staged } = outputs();
    const now = Date.now();
    const taken: FrameSet = {};

    for (const frame of Object.values(frames)) {
      const { frameId, output: role, ts } = frame;
      if (shown[role]?.frameId === frameId && !staged[role]) continue;

      if (now - ts > STALE_FRAME_MS) logger.warn('Staging stale frame', { frameId, role, ageMs: now - ts });
      taken[role] = { ...frame, ts: now };
    }
    return taken;
  }

  private giveDeadOutputsAnotherChance(): void {
    const dead = [...outputs().deadOutputs];
    if (dead.length === 0) return;

    logger.info('Clearing dead outputs for fresh barrier cycle', { dead });
    for (const role of dead) outputs().clearOutputError(role);
  }

  private handleSoftTimeout(): void {
    const { complete, pending } = outputs().isBarrierComplete();
    if (complete) return;

    traceBarrierEvent('TIMEOUT.soft', { pending });
    reportPipelineError('PIPE:TIMEOUT.soft (1s) — still waiting', new Error('Barrier soft timeout'), {
      pending,
    });
  }

  private handleHardTimeout(): void {
    const { complete, pending } = outputs().isBarrierComplete();
    if (complete) {
      this.executeFlip('all-ready');
      return;
    }

    traceBarrierEvent('TIMEOUT.hard', { pending });
    reportPipelineError('PIPE:TIMEOUT.hard (5s) — forcing flip', new Error('Barrier hard timeout'), {
      pending,
    });
    outputs().markOutputsDead(pending);
    this.executeFlip('timeout');

    notify.warning(`${joinRoleLabels(pending)} didn't update in time`, {
      id: 'outputs-late',
      description: `If it stays stuck, ${pending.some(isCableRole) ? 'check the cable.' : RESTART_SCREEN_ADVICE}`,
    });
  }

  private executeFlip(reason: CycleEnd): void {
    const key = commitKeyOf(outputs().staged) ?? '';

    endBarrierCycle(reason);
    this.clearAllTimeouts();
    outputs().executeFlip();
    announceSlideBoundary();
    outputs().invokeOnCommitCallbacks(key);
  }

  private clearAllTimeouts(): void {
    for (const timer of this.timers.splice(0)) clearTimeout(timer);
  }
}

export const barrierCoordinator = new BarrierCoordinator();
