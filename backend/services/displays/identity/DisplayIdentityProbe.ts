import { isDeepStrictEqual } from 'node:util';
import { withTimeout } from '@shared/utils/withTimeout';
import type { ShellDisplay } from '@shell/displays';
import { createLogger } from '../../../utils/logger';
import type { HardwareIds, VendorCodes } from '../displayInfo';
import type { SystemTools } from '../systemTools';
import { detectMirroring } from './displayProbeShared';
import { joinHardwareIds, osIdentitySupported, probeDisplays } from './displayVendorProbe';
import { MirroringReading } from './MirroringReading';

export const HARDWARE_ID_MAX_WAIT_MS = 4000;
const LAUNCH_PROBE_DELAY_MS = 10_000;
const FAILED_PROBE_RETRY_MS = 30_000;

const log = createLogger('DisplayIdentityProbe');

interface ProbeDependencies {
  system: SystemTools;
  getOrderedDisplays(): ShellDisplay[];
  onNamesChanged(): void;
}

interface HardwareIdCache {
  /** The displays that were attached when the operating system was read. */
  ids: number[];
  hardwareIds: HardwareIds;
  /** Set for a remembered failure. */
  retryAt?: number;
}

interface ProbeReading {
  ids: number[];
  key: string;
  generation: number;
}

const displaySetKey = (ids: readonly number[]) => ids.toSorted((a, b) => a - b).join();

/** One word only: a parse error can quote the tool's output, and with it the screens' serials. */
function describeProbeFailure(error: unknown): 'parse' | 'timeout' | 'spawn' {
  if (error instanceof SyntaxError) return 'parse';
  return error instanceof Error && 'killed' in error && error.killed ? 'timeout' : 'spawn';
}

/**
 * Keeps what the operating system knows of the screens: makers, hardware ids and mirroring. Its tool costs
 * seconds of processor time on an old laptop, so it runs rarely and never twice at once.
 */
export class DisplayIdentityProbe {
  readonly isSupported: boolean;
  /** Never pruned: a name does not change its maker. */
  private readonly vendorCodes = new Map<string, string>();
  private readonly mirroring = new MirroringReading();
  private hardwareCache: HardwareIdCache | null = null;
  /** Rises with every added screen, which may have been given the id of another. */
  private generation = 0;
  private probe: Promise<void> | null = null;
  private probeReading: ProbeReading | null = null;
  private probeRerunRequested = false;
  private probeWarned = false;
  private launchProbeTimer: NodeJS.Timeout | undefined;

  constructor(private readonly deps: ProbeDependencies) {
    this.isSupported = osIdentitySupported(deps.system.platform);
  }

  getVendorCodes(): VendorCodes {
    return this.vendorCodes;
  }

  async getHardwareIds(maxWaitMs: number): Promise<HardwareIds> {
    const isNeeded = this.isSupported && this.deps.getOrderedDisplays().some(({ internal }) => !internal);
    if (isNeeded && !this.cachedHardwareIds()) await this.waitForProbe(maxWaitMs);

    return this.cachedHardwareIds() ?? new Map();
  }

  cachedHardwareIds(): HardwareIds | null {
    const cache = this.hardwareCache;
    if (!cache || displaySetKey(cache.ids) !== this.currentKey()) return null;

    return Date.now() < (cache.retryAt ?? Number.POSITIVE_INFINITY) ? cache.hardwareIds : null;
  }

  async getMirroring(maxWaitMs: number): Promise<boolean> {
    if (!this.isSupported) return false;

    const isStale = this.mirroring.fresh(this.currentKey()) === null;
    if (isStale && !this.launchProbeTimer) await this.waitForProbe(maxWaitMs);

    return this.mirroring.recordAnswer(this.mirroring.forScreens(this.currentKey()) ?? false);
  }

  /** At once when there are saved roles to match; a lone screen can wait until the launch is over. */
  startLaunchProbe(): void {
    this.stop();

    if (this.isSupported && this.currentIds().length > 1) {
      void this.requestProbe();
      return;
    }

    this.launchProbeTimer = setTimeout(() => {
      this.launchProbeTimer = undefined;
      if (!this.hasReadHardwareIds()) void this.requestProbe();
    }, LAUNCH_PROBE_DELAY_MS);
  }

  stop(): void {
    clearTimeout(this.launchProbeTimer);
    this.launchProbeTimer = undefined;
  }

  invalidateHardwareIds(): void {
    this.hardwareCache = null;
    this.mirroring.invalidate();
    this.generation += 1;
  }

  /** Goes by what is connected now: macOS can report the removal of a screen that only changed its mode. */
  pruneToConnectedScreens(): void {
    const cache = this.hardwareCache;
    const connected = this.currentIds();
    if (!cache || cache.ids.every((id) => connected.includes(id))) return;

    const ids = cache.ids.filter((id) => connected.includes(id));
    const hardwareIds = new Map([...cache.hardwareIds].filter(([id]) => ids.includes(id)));

    if (connected.length > ids.length) this.invalidateHardwareIds();
    else this.hardwareCache = { ...cache, ids, hardwareIds };
  }

  /** Resolves when no probe is running any more. */
  requestProbe(): Promise<void> {
    if (this.probe && !this.describesCurrentScreens(this.probeReading)) this.probeRerunRequested = true;

    this.probe ??= this.runProbeLoop();
    return this.probe;
  }

  private async runProbeLoop(): Promise<void> {
    do {
      this.probeRerunRequested = false;
      await this.probeOnce();
    } while (this.probeRerunRequested);

    this.probe = null;
  }

  private async probeOnce(): Promise<void> {
    const displays = this.deps.getOrderedDisplays();
    const ids = displays.map(({ id }) => id);
    const reading = { ids, key: displaySetKey(ids), generation: this.generation };
    this.probeReading = reading;

    try {
      const result = await probeDisplays(this.deps.system);
      const news = [
        this.mergeVendorCodes(result.vendorCodes),
        this.storeHardwareIds(reading, joinHardwareIds(result.records, displays)),
        this.storeMirroring(reading, detectMirroring(result, displays)),
      ];
      if (news.includes(true)) this.deps.onNamesChanged();
    } catch (error) {
      this.rememberFailure(reading, error);
    } finally {
      this.probeReading = null;
    }
  }

  /** So that a broken tool is not started, and waited for, by every request. */
  private rememberFailure(reading: ProbeReading, error: unknown): void {
    if (!this.hasReadHardwareIds())
      this.storeHardwareIds(reading, new Map(), Date.now() + FAILED_PROBE_RETRY_MS);
    this.storeMirroring(reading, null);
    if (this.probeWarned) return;

    this.probeWarned = true;
    log.warn('Could not read screen maker codes; naming screens from their names only', {
      reason: describeProbeFailure(error),
    });
  }

  private mergeVendorCodes(found: VendorCodes): boolean {
    const learned = [...found].filter(([key, code]) => this.vendorCodes.get(key) !== code);
    for (const [key, code] of learned) this.vendorCodes.set(key, code);
    return learned.length > 0;
  }

  private storeHardwareIds(reading: ProbeReading, hardwareIds: HardwareIds, retryAt?: number): boolean {
    if (!this.describesCurrentScreens(reading)) return false;

    const hasChanged = !isDeepStrictEqual(hardwareIds, this.hardwareCache?.hardwareIds ?? new Map());
    this.hardwareCache = { ids: reading.ids, hardwareIds, retryAt };
    return hasChanged;
  }

  private storeMirroring(reading: ProbeReading, mirrored: boolean | null): boolean {
    return this.describesCurrentScreens(reading) && this.mirroring.store(reading.key, mirrored);
  }

  private waitForProbe(maxWaitMs: number): Promise<void> {
    return withTimeout(this.requestProbe(), maxWaitMs, { fallback: undefined });
  }

  private hasReadHardwareIds(): boolean {
    return this.cachedHardwareIds() !== null && this.hardwareCache?.retryAt === undefined;
  }

  private describesCurrentScreens(reading: ProbeReading | null): boolean {
    return reading?.generation === this.generation && reading.key === this.currentKey();
  }

  private currentIds(): number[] {
    return this.deps.getOrderedDisplays().map(({ id }) => id);
  }

  private currentKey(): string {
    return displaySetKey(this.currentIds());
  }
}
