/*
 * Answers questions about the machine and the running app: memory, process metrics, video
 * decoding, disk room, device label and id, and boot timing. Most answers are read fresh from the
 * system or the shell at the moment of the call. The disk check is the exception, because it
 * remembers between calls whether the disk was nearly full and may release or rebuild a reserve of
 * space.
 */
import { hostname, totalmem } from 'node:os';
import { type DiskState, deviceChannels, type ProcessMetrics, systemChannels } from '@shared/bridge/app';
import { getDeviceId } from '../../services/account/deviceId';
import { BYTES_PER_GB, takeBootTiming } from '../../utils/bootTiming';
import { findDiskProblem } from '../../utils/files/findDiskProblem';
import { giveBackSpareRoom, isAlmostFull, keepSpareRoom } from '../../utils/files/spareRoom';
import { BaseHandler } from '../BaseHandler';
import type { IpcDependencies } from '../setup/dependencies';

const DEVICE_LABEL_LENGTH = 40;

/** Facts about this computer and this launch. */
export class SettingsHandler extends BaseHandler {
  /**
   * Set once the disk was found almost full, and cleared by the first check that finds no problem.
   * It starts false, so a launch with plenty of room never rebuilds the reserve from here.
   */
  private wasFull = false;

  constructor(private readonly deps: Pick<IpcDependencies, 'shell' | 'paths'>) {
    super();
  }

  getName() {
    return 'SettingsHandler';
  }

  getHandlers() {
    // Memory is rounded down to whole units: a total of 15.9 is reported as 15.
    return [
      this.handle(systemChannels.getMemory, () => Math.floor(totalmem() / BYTES_PER_GB)),
      this.handle(systemChannels.getAppMetrics, () => this.getAppMetrics()),
      this.handle(systemChannels.releaseCaches, () => this.deps.shell.app.releaseCaches()),
      this.handle(
        systemChannels.getVideoDecodeStatus,
        () => this.deps.shell.app.getGpuFeatureStatus().videoDecode,
      ),
      this.handle(systemChannels.getDiskProblem, () => this.getDiskProblem()),
      this.handle(systemChannels.getDeviceLabel, () => hostname().slice(0, DEVICE_LABEL_LENGTH)),
      this.handle(systemChannels.getBootTiming, takeBootTiming),
      this.handle(deviceChannels.getDeviceId, () => getDeviceId(this.deps.paths.userData)),
    ];
  }

  /** What waits to be saved finds room at its next try. */
  private async getDiskProblem(): Promise<DiskState | null> {
    const { userData } = this.deps.paths;
    const problem = await findDiskProblem(userData);
    const isFull = isAlmostFull(userData);
    // Sticky on purpose: a later check with enough room must still know of the earlier shortage. A
    // 'full' problem alone does not set it, since only isFull counts.
    this.wasFull ||= isFull;
    // Giving back the reserve turns 'full' into 'almost-full', because saving can go on. If there
    // was nothing to give back, the answer stays 'full'.
    if (problem === 'full') return giveBackSpareRoom(userData, 'save') ? 'almost-full' : 'full';
    // A problem other than 'full' is reported under its own name, even when the disk is almost
    // full as well.
    if (problem || isFull) return problem ?? 'almost-full';

    // It may fill up again before the next start. A quota that is used up would not leave room for long.
    if (this.wasFull) void keepSpareRoom(userData);
    // Cleared without waiting for the reserve, so the next check does not start to build it a
    // second time.
    this.wasFull = false;
    return null;
  }

  private async getAppMetrics(): Promise<ProcessMetrics[]> {
    const metrics = await this.deps.shell.app.getAppMetrics();

    // Copies just the fields that the page uses, and puts 0 where a process reports no memory or
    // CPU figures.
    return metrics.map(({ pid, type, memory, cpu }) => ({
      pid,
      type,
      memory: {
        workingSetSize: memory?.workingSetSize ?? 0,
        peakWorkingSetSize: memory?.peakWorkingSetSize ?? 0,
      },
      cpu: { percentCPUUsage: cpu?.percentCPUUsage ?? 0 },
    }));
  }
}
