/*
 * Decides which notice the operator sees and which ones wait. Toasts and banners each form a line
 * whose head is on screen and whose rest is the queue; helpers join the two parts, change the line
 * and split it again. While a presentation is live, new notices that are not critical go to
 * suppressedQueue, and its end sends them back through the same show methods. No timers run here:
 * a toast's time is up when expireToast is called.
 */
import { create } from 'zustand';
import {
  type Banner,
  type ConfirmAnswer,
  type ConfirmRequest,
  type HeldNotice,
  type HistoryEntry,
  isPersistent,
  type Nudge,
  type NudgeDismissal,
  type Toast,
  type ToastContent,
} from './notices';
import { isNudgeCapped, recordNudgeDismissed, recordNudgeShown } from './nudgeCap';

interface Notices {
  /** The toast on screen: one at most. */
  toasts: Toast[];
  toastQueue: Toast[];
  banner: Banner | null;
  bannerQueue: Banner[];
  confirmRequest: ConfirmRequest | null;
  flash: { message: string; nonce: number } | null;
  nudge: Nudge | null;
  presentationLive: boolean;
  /** What was raised during the presentation and waits for its end. */
  suppressedQueue: HeldNotice[];
  history: HistoryEntry[];
}

interface NotificationStore extends Notices {
  upsertToast(toast: ToastContent): string;
  dismissToast(id: string): void;
  expireToast(id: string): void;
  removeToast(id: string): void;
  showBanner(banner: Banner): void;
  dismissBanner(id: string, options?: { user?: boolean }): void;
  requestConfirm(request: ConfirmRequest): void;
  resolveConfirm(answer: ConfirmAnswer): void;
  showFlash(message: string): void;
  clearFlash(): void;
  showNudge(nudge: Nudge): boolean;
  dismissNudge(type: NudgeDismissal): void;
  setPresentationLive(live: boolean): void;
  clearHistory(): void;
  clearAll(): void;
}

const HISTORY_LIMIT = 20;

const NO_NOTICES: Notices = {
  toasts: [],
  toastQueue: [],
  banner: null,
  bannerQueue: [],
  confirmRequest: null,
  flash: null,
  nudge: null,
  presentationLive: false,
  suppressedQueue: [],
  history: [],
};

/**
 * The counters live outside the state, so clearAll does not rewind them and a later toast cannot
 * get a generated id that was used before.
 */
let toastCount = 0;
let historyCount = 0;

/** Replaces the entry that `isSame` picks, where it stands, or appends. */
function upsert<Entry>(list: Entry[], entry: Entry, isSame: (other: Entry) => boolean): Entry[] {
  return list.some(isSame) ? list.map((other) => (isSame(other) ? entry : other)) : [...list, entry];
}

/**
 * The surface is compared too, because a toast and a banner may carry the same id.
 */
const isNotice = (surface: HeldNotice['surface'], id: string) => (held: HeldNotice) =>
  held.surface === surface && held.notice.id === id;

const isUrgent = ({ critical, kind }: ToastContent) =>
  critical === true || kind === 'warning' || kind === 'error';

export const useNotificationStore = create<NotificationStore>((set, get) => {
  const allToasts = () => [...get().toasts, ...get().toastQueue];
  const findToast = (id: string) => allToasts().find((toast) => toast.id === id);
  // Splitting the line anew also promotes the next toast: [a, b, c] without a shows b and queues
  // c.
  const setToasts = (line: Toast[]) => set({ toasts: line.slice(0, 1), toastQueue: line.slice(1) });

  const allBanners = () => [get().banner, ...get().bannerQueue].filter((banner) => banner !== null);
  const setBanners = ([banner, ...bannerQueue]: Banner[]) => set({ banner: banner ?? null, bannerQueue });

  function hold(held: HeldNotice): void {
    // A repeat under the same id keeps its place among the held notices but takes the new words,
    // so it comes back once.
    set({ suppressedQueue: upsert(get().suppressedQueue, held, isNotice(held.surface, held.notice.id)) });
  }

  function withdrawHeld(surface: HeldNotice['surface'], id: string): void {
    set({ suppressedQueue: get().suppressedQueue.filter((held) => !isNotice(surface, id)(held)) });
  }

  /** A notice that is still up, or was the last one, has got other words, and its old ones no longer hold. */
  function remember({ id, surface, kind, message, description }: Omit<HistoryEntry, 'seq'>): void {
    const { history } = get();
    const isUp = surface === 'toast' ? findToast(id) : allBanners().some((banner) => banner.id === id);
    // Without an earlier entry this is -1, which matches no index, so the filter below keeps
    // everything. An entry at 1 whose notice is gone also stays, and the history then has both
    // wordings.
    const replaced = history.findIndex((other) => other.surface === surface && other.id === id);
    const earlier = isUp || replaced === 0 ? history.filter((_, index) => index !== replaced) : history;
    const entry = { id, surface, kind, message, description, seq: ++historyCount };

    set({ history: [entry, ...earlier].slice(0, HISTORY_LIMIT) });
  }

  function showToast(content: ToastContent): void {
    const known = findToast(content.id);
    if (known) {
      // A known toast skips the queueing rules below: it keeps its place even if its new kind or
      // duration would rank it differently.
      setToasts(upsert(allToasts(), { ...content, nonce: known.nonce + 1 }, (toast) => toast === known));
      return;
    }

    const toast = { ...content, nonce: 0 };
    const [shown, ...covered] = allToasts();
    // A plain answer shown over a loading toast still has that toast behind it, so the line counts
    // as lasting although its head does not.
    const isLineLasting = covered.length > 0 || (shown !== undefined && isPersistent(shown));
    // What lasts itself must not put off what matters more.
    const mustWait = !isUrgent(toast) || (isPersistent(toast) && !toast.critical && shown?.critical);

    // In a lasting line plain news is dropped and persistent news joins the end. A sticky warning
    // waits only behind a critical toast, while a warning that times out goes to the front.
    if (isLineLasting && mustWait) {
      if (isPersistent(toast)) setToasts([...allToasts(), toast]);
    } else if (shown && !isPersistent(shown)) {
      // The callback runs while its toast is still in the line. The line is read again afterwards,
      // so whatever the callback raised or removed is kept.
      shown.onExpire?.();
      setToasts([toast, ...allToasts().filter(({ id }) => id !== shown.id)]);
    } else {
      // A lasting notice comes back after it.
      setToasts([toast, ...allToasts()]);
    }
  }

  return {
    ...NO_NOTICES,

    upsertToast(content) {
      // The id is settled before the toast may be held, so the caller can withdraw a held toast by
      // the id it got back.
      const toast = { ...content, id: content.id || `toast-${++toastCount}` };

      // A notice that is up changes in place: held back, it would leave a spinner behind, or go with its own button.
      if (get().presentationLive && !toast.critical && !findToast(toast.id)) {
        hold({ surface: 'toast', notice: toast });
        return toast.id;
      }

      // This must run before showToast: the history asks whether the notice is already up, and
      // afterwards the answer would be yes for a new one too.
      if (isUrgent(toast)) remember({ ...toast, surface: 'toast' });
      showToast(toast);
      return toast.id;
    },

    dismissToast(id) {
      findToast(id)?.onDismiss?.();
      get().removeToast(id);
    },

    expireToast(id) {
      findToast(id)?.onExpire?.();
      get().removeToast(id);
    },

    removeToast(id) {
      // The toast may be held for the end of the presentation instead of standing in the line, so
      // both places are cleared.
      withdrawHeld('toast', id);
      setToasts(allToasts().filter((toast) => toast.id !== id));
    },

    showBanner(banner) {
      if (get().presentationLive && !banner.critical) {
        hold({ surface: 'banner', notice: banner });
        return;
      }

      remember({ ...banner, surface: 'banner', kind: banner.tone });
      setBanners(upsert(allBanners(), banner, ({ id }) => id === banner.id));
    },

    dismissBanner(id, options) {
      const { banner } = get();
      // Only the banner on screen can report a closing by the operator; a queued one leaves
      // without its callback.
      if (options?.user && banner?.id === id) banner.onDismiss?.();

      withdrawHeld('banner', id);
      setBanners(allBanners().filter((other) => other.id !== id));
    },

    requestConfirm(request) {
      const open = get().confirmRequest;
      // The open question is answered as cancelled, since its caller would otherwise wait forever
      // once the request is replaced.
      open?.resolve(open.input ? null : false);
      set({ confirmRequest: request });
    },

    resolveConfirm(answer) {
      const open = get().confirmRequest;
      // Cleared before the answer goes out, so a question opened from within `resolve` is not
      // wiped.
      set({ confirmRequest: null });
      open?.resolve(answer);
    },

    showFlash(message) {
      // The nonce tells two flashes with the same words apart. It counts on while a flash is up
      // and starts at 1 again after clearFlash.
      set({ flash: { message, nonce: (get().flash?.nonce ?? 0) + 1 } });
    },

    clearFlash: () => set({ flash: null }),

    showNudge(nudge) {
      if (get().presentationLive) return false;
      if (nudge.frequencyCapped && isNudgeCapped(nudge.id)) return false;
      // Asking again for the nudge that is up must not use another of its limited shows.
      if (get().nudge?.id === nudge.id) return true;

      if (nudge.frequencyCapped) recordNudgeShown(nudge.id);
      set({ nudge });
      return true;
    },

    dismissNudge(type) {
      const { nudge } = get();
      if (!nudge) return;

      if (nudge.frequencyCapped) recordNudgeDismissed(nudge.id, type);
      // Cleared before the callback, so a nudge shown from onDismiss stays up.
      set({ nudge: null });
      nudge.onDismiss?.();
    },

    setPresentationLive(presentationLive) {
      // Going live twice would replace suppressedQueue and lose what was held since the first
      // call.
      if (presentationLive === get().presentationLive) return;

      if (presentationLive) {
        // A banner covers the top of the window, where the preview says what is live.
        const banners = allBanners();
        const aside = banners.filter(({ critical }) => !critical);
        setBanners(banners.filter(({ critical }) => critical));
        set({ presentationLive, suppressedQueue: aside.map((notice) => ({ surface: 'banner', notice })) });
        return;
      }

      const held = get().suppressedQueue;
      // The flag has to fall before the replay, or the notices would be held again.
      set({ presentationLive, suppressedQueue: [] });

      // A confirmation is stale by now; only what still needs attention comes back.
      for (const { surface, notice } of held) {
        if (surface === 'banner') get().showBanner(notice);
        else if (notice.kind !== 'success' || notice.mustBeSeen) get().upsertToast(notice);
      }
    },

    clearHistory: () => set({ history: [] }),
    clearAll: () => set(NO_NOTICES),
  };
});
