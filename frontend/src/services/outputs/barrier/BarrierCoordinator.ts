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
  private softTimer: ReturnType<typeof setTimeout> | undefined;
  private hardTimer: ReturnType<typeof setTimeout> | undefined;

  /** Since when each output that is waited for has owed a slide. Newer slides don't extend its time. */
  private readonly owingSince = new Map<OutputRole, number>();

  /** Opens a cycle for the frames that change something. An open cycle is superseded, never flipped. */
  stageFrames(frames: FrameSet): void {
    const taken = this.takeChangedFrames(frames);
    const roles = OUTPUT_ROLES.filter((role) => taken[role]);
    if (roles.length === 0) return;

    beginBarrierCycle(roles, [...outputs().registeredLocalOutputs]);
    outputs().setAllStagedFrames(taken);

    clearTimeout(this.softTimer);
    this.softTimer = setTimeout(() => this.handleSoftTimeout(), SOFT_TIMEOUT_MS);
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
    outputs().clearOutputError(role);
    traceBarrierEvent(`Coordinator.READY.${role}`, { frameId: shortFrameId(stagedId) });
    this.checkAndExecuteFlip();
  }

  /** An output that was given up on has painted what it shows. It is waited for again. */
  handleRecovery(role: OutputRole): void {
    outputs().clearOutputError(role);
    this.checkAndExecuteFlip();
  }

  checkAndExecuteFlip(reason: CycleEnd = 'all-ready'): void {
    const { complete, pending } = outputs().isBarrierComplete();
    if (complete) {
      this.executeFlip(reason);
      return;
    }

    logger.debug('Barrier not complete', { pending });
    this.giveTimeTo(pending);
  }

  private giveTimeTo(pending: readonly OutputRole[]): void {
    const now = performance.now();
    for (const role of OUTPUT_ROLES) {
      if (!pending.includes(role)) this.owingSince.delete(role);
      else if (!this.owingSince.has(role)) this.owingSince.set(role, now);
    }

    clearTimeout(this.hardTimer);
    if (pending.length === 0) return;

    const nextDeadline = Math.min(...this.owingSince.values()) + HARD_TIMEOUT_MS;
    this.hardTimer = setTimeout(() => this.handleHardTimeout(), nextDeadline - now);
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

  private handleSoftTimeout(): void {
    const { complete, pending } = outputs().isBarrierComplete();
    if (complete) return;

    traceBarrierEvent('TIMEOUT.soft', { pending });
    reportPipelineError('PIPE:TIMEOUT.soft (1s) — still waiting', new Error('Barrier soft timeout'), {
      pending,
    });
  }

  private handleHardTimeout(): void {
    const { pending } = outputs().isBarrierComplete();
    const latestStart = performance.now() - HARD_TIMEOUT_MS;
    const late = pending.filter((role) => (this.owingSince.get(role) ?? Infinity) <= latestStart);
    if (late.length > 0) this.giveUpOn(late);

    this.checkAndExecuteFlip(late.length > 0 ? 'timeout' : 'all-ready');
  }

  /** The others don't wait for these again until they have painted something. */
  private giveUpOn(late: OutputRole[]): void {
    traceBarrierEvent('TIMEOUT.hard', { pending: late });
    reportPipelineError('PIPE:TIMEOUT.hard (5s) — forcing flip', new Error('Barrier hard timeout'), {
      pending: late,
    });
    outputs().markOutputsDead(late);

    notify.warning(`${joinRoleLabels(late)} didn't update in time`, {
      id: 'outputs-late',
      description: `If it stays stuck, ${late.some(isCableRole) ? 'check the cable.' : RESTART_SCREEN_ADVICE}`,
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
    clearTimeout(this.softTimer);
    clearTimeout(this.hardTimer);
    this.owingSince.clear();
  }
}

export const barrierCoordinator = new BarrierCoordinator();
