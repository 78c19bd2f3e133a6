/*
 * Watches the signed-in team's posts and settings, and opens the approval window when a week waits
 * that has not been asked about. Every trigger leads to ask, which checks the conditions and hands
 * the opening to openUnasked; they are checked again when it runs. A service or show that starts
 * takes the window back and restores the remembered day, so that the question returns later. That
 * day is kept in localStorage for each team, and one ApprovalPrompt exists at a time, replaced
 * when the team changes.
 */
import { currentTeamId, useAccountStore } from '@/stores/account/accountStore';
import { arePostsPaused, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { needsAgreeAgain } from '@/utils/sundayPosts/records/needsAgreeAgain';
import { type CalendarDay, isCalendarDay } from '@/utils/sundayPosts/times/calendarDay';
import { currentWaitingWeek, waitingPostsOf } from '@/utils/sundayPosts/weeks/weekApproval';
import { openUnasked } from '../../live/deferWhileLive';
import { isShowUnderWay, onShowChange } from '../../live/show';
import {
  getOpenService,
  subscribeServiceEnded,
  subscribeServiceStarted,
} from '../../serviceRecord/serviceRecord';
import { isCalmMoment } from '../isCalmMoment';
import { subscribeMakePostsIdle } from '../making/makingHolds';
import { openSundayPosts } from '../openSundayPosts';

const askedKey = (teamId: string) => `ks.sundayPosts.approvalAskedDay.${teamId}`;
/** Where an earlier version kept the same day. */
const olderKey = (teamId: string) => `ks.sundayPosts.bannerDay.${teamId}`;

/** Asks one church to approve its weeks, each of them once. */
class ApprovalPrompt {
  /**
   * Set only while a window that this prompt opened is up. It holds the day that was stored
   * before, so that withdraw can undo the asking.
   */
  #opened: { day: CalendarDay; askedBefore: CalendarDay | null } | null = null;
  #callOff = () => {};

  /**
   * Takes over the day under the older key if it is valid and later than the stored one. The older
   * entry is removed either way, so this happens once.
   */
  constructor(private readonly teamId: string) {
    const older = localStorage.getItem(olderKey(teamId));
    localStorage.removeItem(olderKey(teamId));
    if (older && isCalendarDay(older) && older > (this.#askedDay ?? '')) this.#askedDay = older;
  }

  get #askedDay(): CalendarDay | null {
    return localStorage.getItem(askedKey(this.teamId));
  }

  set #askedDay(day: CalendarDay | null) {
    if (day) localStorage.setItem(askedKey(this.teamId), day);
    else localStorage.removeItem(askedKey(this.teamId));
  }

  readonly ask = (): void => {
    if (!this.#weekToAskAbout()) return;

    // Several triggers may come while an opening still waits. The earlier one is called off, so
    // that at most one is pending.
    this.#callOff();
    this.#callOff = openUnasked(() => this.#open());
  };

  #weekToAskAbout(): CalendarDay | null {
    const state = useSundayPostsStore.getState();
    const day = currentWaitingWeek(state.posts, Date.now());
    const hasPicture = day !== null && waitingPostsOf(state.posts, day).some(({ pictureUrl }) => pictureUrl);
    const askedBefore = this.#askedDay;
    // Days compare as strings in date order. With 2027-01-10 stored, that week and earlier ones
    // are passed over, while 2027-01-17 is asked about. A week without a single picture is not
    // asked about yet, nor stored as asked.
    if (!hasPicture || (askedBefore && askedBefore >= day)) return null;

    const isReady = state.settings?.enabled && !needsAgreeAgain(state.settings) && !arePostsPaused(state);
    return isReady && isCalmMoment() ? day : null;
  }

  #open(): void {
    // Posts, settings or the calm moment may have changed since ask, so the week is worked out
    // anew.
    const day = this.#weekToAskAbout();
    if (!day) return;

    const askedBefore = this.#askedDay;
    openSundayPosts('posts', { approveWeekOf: day });
    this.#askedDay = day;
    this.#opened = { day, askedBefore };
  }

  /** A service comes first. What has been begun stays, though. */
  readonly withdraw = (): void => {
    const {
      weekApprovalDay,
      editingPostId,
      editingUnsaved,
      editingBusy,
      setEditingPostId,
      closeWeekApproval,
    } = useSundayPostsStore.getState();
    const opened = this.#opened;
    // Unsaved or busy editing keeps the window, and #opened stays set so that a later store change
    // can withdraw it.
    if (!opened || (editingPostId && (editingUnsaved || editingBusy))) return;

    // Cleared before the store is touched: closeWeekApproval reaches noteClosed through the
    // subscription, which would otherwise take this for a week that the user put off.
    this.#opened = null;
    if (weekApprovalDay !== opened.day) return;
    const { day, askedBefore } = opened;
    setEditingPostId(null);
    closeWeekApproval();
    useUnifiedStore.getState().modals.setSundayPostsOpen(false);
    // Forgets this asking, so that the same week can come up again after the service.
    if (this.#askedDay === day) this.#askedDay = askedBefore;
  };

  /** The approval has been closed. A week that still waits was put off, and nobody asked for the window behind it. */
  noteClosed(): void {
    const isPutOff =
      this.#opened &&
      currentWaitingWeek(useSundayPostsStore.getState().posts, Date.now()) === this.#opened.day;
    this.#opened = null;
    if (isPutOff) useUnifiedStore.getState().modals.setSundayPostsOpen(false);
  }

  stop(): void {
    this.#callOff();
  }
}

function promptChurch(teamId: string): () => void {
  const prompt = new ApprovalPrompt(teamId);
  const isInService = () => getOpenService() !== null || isShowUnderWay();

  const subscriptions = [
    useSundayPostsStore.subscribe((state, before) => {
      // Comes before the withdrawal below, so that a window closed by hand is noted as closed even
      // during a service.
      if (before.weekApprovalDay && !state.weekApprovalDay) prompt.noteClosed();
      if (state.posts !== before.posts || state.settings !== before.settings) prompt.ask();
      else if (isInService()) prompt.withdraw();
    }),
    onShowChange((isUnderWay) => (isUnderWay ? prompt.withdraw() : prompt.ask())),
    subscribeServiceStarted(prompt.withdraw),
    subscribeServiceEnded(prompt.ask),
    subscribeMakePostsIdle(prompt.ask),
  ];
  prompt.ask();
  return () => {
    prompt.stop();
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

/** Brings up the approval of a new week by itself, at a calm moment and never over a service. */
export function promptWeekApprovals(): () => void {
  let teamId: string | null = null;
  let stop: (() => void) | undefined;

  function follow() {
    // Whoever has just signed in is first asked which computer this is.
    const signedInTeamId = useAccountStore.getState().authStatus === 'ready' ? currentTeamId() : null;
    // The account store reports other changes too. Without this, each of them would restart the
    // prompt for the same team.
    if (signedInTeamId === teamId) return;
    teamId = signedInTeamId;
    stop?.();
    stop = teamId ? promptChurch(teamId) : undefined;
  }

  follow();
  const unsubscribe = useAccountStore.subscribe(follow);
  return () => {
    unsubscribe();
    stop?.();
  };
}
