import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import type { SeatHashKey } from '@cloud/seats';
import type { PlanItemState } from '@shared/serviceLedger/planItem';
import type { SlideV3 } from '@shared/timeline/slide';
import { errorFields } from '@shared/utils/errorName';
import { isHeldByOperator } from '@/services/autopilot/isHeldByOperator';
import { serviceLedger } from '@/services/autopilot/ServiceLedgerClient';
import { slideOfSinging } from '@/services/autopilot/slideInService';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { type FollowerPlanItem, followerContextOf } from '@/utils/autopilot/follower/followerPlan';
import { createRendererLogger } from '@/utils/logger';
import { type NavigationKey, presentKeyOfSlide, slideIdOfKey } from '@/utils/timeline/navigation/keys';
import { AdvanceGuard } from './AdvanceGuard';

type Command = ServerFrames['follower_command'];
type State = ServerFrames['follower_state'];
type Plan = readonly FollowerPlanItem[];

interface FollowerOptions {
  present(key: NavigationKey): void;
  /** Needed only while a phone listens, whose session has no key of this computer's making. */
  getSeatHashKey(): Promise<SeatHashKey | null>;
}

const QUIET_MS = 30_000;

const logger = createRendererLogger('SongFollower');

/**
 * The page's side of the song follower. The relay hears where the singing is and proposes the next slide; what becomes
 * of it is decided here.
 */
export class SongFollowerSession {
  /** Whether the relay itself holds the follower back, for the operator's sake. */
  manualHold = false;

  private isRunning = false;
  private guard = new AdvanceGuard();
  private plan: Plan = [];

  /** Numbers the uploads. It never starts again, since a phone's session outlasts this one. */
  private contextEpoch = 0;
  /** The last plan that the relay was sent, by which its numbers go, and the first upload that held it. */
  private active: { since: number; plan: Plan } | null = null;
  private isUploading = false;
  private isOutdated = false;

  /** As the relay last told them, by item id. */
  private lastStates = new Map<string, PlanItemState>();
  private lastCommitted: number | null = null;
  private lastMode: State['mode'] | null = null;

  constructor(private readonly options: FollowerOptions) {}

  start(plan: Plan): void {
    this.isRunning = true;
    this.guard = new AdvanceGuard();
    this.lastCommitted = null;
    this.lastMode = null;
    this.takePlan(plan);

    const live = selectLiveCard(useUnifiedStore.getState());
    if (live) this.guard.recordReached(live);

    // The relay may have asked for the songs before anyone listened here.
    void this.upload();
  }

  stop(): void {
    if (!this.isRunning) return;
    this.isRunning = false;
    this.manualHold = false;
    this.active = null;
    window.aiAPI.sendFollowerStop().catch(quietly('The song follower could not be stopped'));
  }

  setPlan(plan: Plan): void {
    if (!this.isRunning || JSON.stringify(plan) === JSON.stringify(this.plan)) return;
    this.takePlan(plan);
    if (this.active) void this.upload();
  }

  /** From here on, only what the relay says otherwise is news. */
  noteStates(): void {
    this.lastStates = new Map(this.plan.map((item) => [item.itemId, serviceLedger.getRow(item).state]));
  }

  onContextNeeded(): void {
    if (this.isRunning) void this.upload();
  }

  onCommand(command: Command): void {
    const plan = this.planOf(command);
    if (!plan) return;
    if (command.kind === 'present_item') this.goToItem(plan[command.itemIdx ?? -1]);
    else this.goToSlide(plan, command);
  }

  onState(state: State): void {
    const plan = this.planOf(state);
    if (!plan) return;

    const { committedItem, mode, ledger } = state;
    this.manualHold = state.manualHold;
    if (committedItem !== this.lastCommitted) {
      this.lastCommitted = committedItem;
      const itemId = plan[committedItem ?? -1]?.itemId ?? null;
      serviceLedger.recordFollowerEvent({
        type: 'item_commit',
        payload: { itemIndex: committedItem, itemId, mode },
      });
    }
    if (mode !== this.lastMode) {
      this.lastMode = mode;
      serviceLedger.recordFollowerEvent({ type: 'mode', payload: { mode } });
    }
    for (const [index, { state, timeInS }] of ledger?.items.entries() ?? []) {
      const item = plan[index];
      if (item) this.noteProgress(item, state, timeInS);
    }
  }

  /** The operator has picked a slide, which need not be in the service. */
  recordManualNavigation(slide: { id?: string; parentId?: string }): void {
    if (!this.isRunning) return;
    const picked = useUnifiedStore.getState().timeline.slides.get(slide.id ?? '');
    if (picked) {
      this.guard.recordReached(picked);
      const payload = { navigationKey: presentKeyOfSlide(picked) };
      serviceLedger.recordFollowerEvent({ type: 'manual', payload });
    }

    const { itemIdx, songId, slideIdx } = seatOf(slide, this.active?.plan ?? this.plan);
    window.aiAPI
      .sendFollowerManual({ itemIdx, songId, slideIdx, tMs: performance.now() })
      .catch(quietly("The operator's choice could not be told"));
  }

  /** Null for what goes by an earlier plan, or comes too late. */
  private planOf({ contextEpoch }: Command | State): Plan | null {
    return this.active && contextEpoch >= this.active.since ? this.active.plan : null;
  }

  private takePlan(plan: Plan): void {
    this.plan = plan;
    this.noteStates();
  }

  /** One at a time, so that the last plan is also the last to arrive. */
  private async upload(): Promise<void> {
    this.isOutdated = true;
    if (this.isUploading) return;

    this.isUploading = true;
    while (this.isOutdated && this.isRunning) {
      this.isOutdated = false;
      await this.sendContext().catch(quietly('The songs could not be told to the relay'));
    }
    this.isUploading = false;
  }

  private async sendContext(): Promise<void> {
    const { plan } = this;
    this.contextEpoch += 1;
    const epoch = this.contextEpoch;

    const seatKey = await this.options.getSeatHashKey();
    const coded = await window.aiAPI.encodeFollowerContext({ ...followerContextOf(plan), ...seatKey });
    if (!coded.enabled) return;

    const live = selectLiveCard(useUnifiedStore.getState());
    const { itemIdx, songId, slideIdx } = seatOf(live ?? {}, plan);
    const { enabled: _enabled, ...body } = coded;
    const { ok } = await window.aiAPI.sendFollowerContext({
      ...body,
      snapshot: { states: plan.map((item) => serviceLedger.getRow(item).state) },
      seat: itemIdx === null || songId === null ? null : { itemIdx, slideIdx },
      contextEpoch: epoch,
    });
    // Refused, it is asked for later.
    if (!ok || !this.isRunning) return;
    // Asked again, it gets the same plan again, and what it said meanwhile still holds.
    if (this.active?.plan !== plan) this.active = { since: epoch, plan };
  }

  private goToItem(item: FollowerPlanItem | undefined): void {
    const start = findSlide(item?.startKey);
    if (!item?.startKey || !start) return;

    const { itemId, startKey } = item;
    const refusal = this.guard.evaluate(start);
    if (refusal) {
      logger.once(`${itemId}:${refusal}`, 'debug', 'Advance blocked', { itemId, reason: refusal });
      return;
    }
    this.guard.recordAdvance(start);
    const payload = { itemId, navigationKey: startKey, reason: 'follower' };
    serviceLedger.recordFollowerEvent({ type: 'item_present', payload });
    this.options.present(startKey);
  }

  private goToSlide(plan: Plan, { songId, slideKey, reason }: Command): void {
    const song = plan.find(({ itemId }) => itemId === songId);
    const named = findSlide(song?.deck.find((slide) => slide.key === slideKey)?.key);
    const slide = named && slideOfSinging(named);
    const live = selectLiveCard(useUnifiedStore.getState());
    if (!slide || live?.id === slide.id || isHeldByOperator()) return;

    const key = presentKeyOfSlide(slide);
    this.guard.recordReached(slide);
    const trigger = reason && { trigger: reason };
    const payload = { slideId: slide.id, navigationKey: key, reason: 'follower', ...trigger };
    serviceLedger.recordFollowerEvent({ type: 'slide_present', payload });
    this.options.present(key);
  }

  private noteProgress(item: FollowerPlanItem, state: PlanItemState, seconds: number): void {
    const { itemId, expectedSeconds } = item;
    const coverage = expectedSeconds > 0 ? Math.min(1, seconds / expectedSeconds) : null;

    if (this.lastStates.get(itemId) !== state) {
      this.lastStates.set(itemId, state);
      serviceLedger.applyState(item, state, coverage);
    } else if (state === 'ACTIVE' && coverage !== null) {
      serviceLedger.updateCoverage(item, coverage);
    }
  }
}

/** Null for one that has left the service since the relay was told of it. */
function findSlide(key: NavigationKey | null | undefined): SlideV3 | undefined {
  return useUnifiedStore.getState().timeline.slides.get(slideIdOfKey(key ?? null) ?? '');
}

/** The place of a slide in the plan. What is no part of it has none. */
function seatOf({ id, parentId }: { id?: string; parentId?: string }, plan: Plan) {
  const itemIdx = plan.findIndex(({ itemId }) => itemId === (parentId ?? id));
  const item = plan[itemIdx];
  const slideIdx = item?.deck.findIndex(({ slideId }) => slideId === id) ?? -1;

  return {
    itemIdx: item ? itemIdx : null,
    songId: item?.kind === 'song' ? item.itemId : null,
    slideIdx: slideIdx < 0 ? null : slideIdx,
  };
}

/** For what the relay makes up for by itself a moment later. */
function quietly(message: string): (error: unknown) => void {
  return (error) => logger.throttle(message, QUIET_MS, 'debug', message, errorFields(error));
}
