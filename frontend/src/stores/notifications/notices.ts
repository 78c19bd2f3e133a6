export type ToastKind = 'success' | 'info' | 'warning' | 'error' | 'loading';

export interface NoticeAction {
  label: string;
  onClick(): void;
}

export interface ToastContent {
  id: string;
  kind: ToastKind;
  message: string;
  description?: string;
  /** Milliseconds on screen; 0 stays until closed. */
  duration: number;
  action?: NoticeAction;
  actions?: NoticeAction[];
  countdown?: { endsAt: number; onExpire?(): void };
  /** The operator closed it. This also runs after one of its buttons was pressed. */
  onDismiss?(): void;
  /** It timed out, or a newer toast pushed it aside. */
  onExpire?(): void;
  /** Shown even during a presentation. */
  critical?: boolean;
  /** Although it times out, it waits its turn and is never pushed aside. */
  mustBeSeen?: boolean;
}

export interface Toast extends ToastContent {
  /** Rises with each update in place, which restarts the toast's timers. */
  nonce: number;
}

export interface Banner {
  id: string;
  message: string;
  description?: string;
  tone: 'warning' | 'info';
  action?: NoticeAction;
  dismissible: boolean;
  onDismiss?(): void;
  critical?: boolean;
}

/** A confirmation's yes or no, a prompt's text, or `null` for a cancelled prompt. */
export type ConfirmAnswer = boolean | string | null;

export interface ConfirmRequest {
  title?: string;
  message: string;
  confirmLabel: string;
  cancelLabel: string;
  danger: boolean;
  input?: { placeholder?: string; defaultValue?: string };
  resolve(answer: ConfirmAnswer): void;
}

export type NudgeDismissal = 'explicit' | 'auto' | 'cta';

export interface Nudge {
  id: string;
  title: string;
  body: string;
  ctaLabel?: string;
  onAction?(): void;
  onDismiss?(): void;
  tone: 'smart' | 'warning';
  frequencyCapped: boolean;
}

export interface HistoryEntry {
  id: string;
  surface: 'toast' | 'banner';
  kind: ToastKind;
  message: string;
  description?: string;
  seq: number;
}

export type HeldNotice = { surface: 'toast'; notice: ToastContent } | { surface: 'banner'; notice: Banner };

export function toastActions({ action, actions }: Pick<ToastContent, 'action' | 'actions'>): NoticeAction[] {
  if (actions?.length) return actions;
  return action ? [action] : [];
}

/** A persistent toast is never pushed aside, and waits its turn instead of being dropped. */
export function isPersistent(toast: ToastContent): boolean {
  return (
    toast.mustBeSeen === true ||
    toast.duration <= 0 ||
    toastActions(toast).length > 0 ||
    toast.countdown !== undefined
  );
}
