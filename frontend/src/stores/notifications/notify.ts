import { createRendererLogger } from '@/utils/logger';
import { useErrorCodeLog } from './errorCodeLog';
import {
  type Banner,
  type ConfirmAnswer,
  type ConfirmRequest,
  type Nudge,
  type NudgeDismissal,
  type ToastContent,
  type ToastKind,
  toastActions,
} from './notices';
import { useNotificationStore } from './notificationStore';

export interface ToastOptions extends Partial<Omit<ToastContent, 'kind' | 'message'>> {
  /** Stays until it is closed. */
  sticky?: boolean;
  /** For an error: recorded, with `source`, for support. */
  code?: string;
  source?: string;
}

type Question = Partial<Omit<ConfirmRequest, 'input' | 'resolve'>> & { message: string };
type NudgeOptions = Omit<Nudge, 'tone' | 'frequencyCapped'> & Partial<Nudge>;

const DURATION_MS: Record<ToastKind, number> = {
  success: 4000,
  info: 5000,
  warning: 5000,
  error: 5000,
  loading: 0,
};

const logger = createRendererLogger('Notifications');
const store = useNotificationStore.getState;

function durationOf(kind: ToastKind, options: ToastOptions): number {
  if (options.sticky) return 0;
  if (options.duration !== undefined) return options.duration;
  return toastActions(options).length > 0 || options.countdown ? 0 : DURATION_MS[kind];
}

function showToast(kind: ToastKind, message: string, options: ToastOptions = {}): string {
  const { code, source, sticky: _sticky, id = '', ...content } = options;

  if (kind === 'error') {
    useErrorCodeLog.getState().record(code, source);
    logger.error(message);
  } else if (kind === 'warning') {
    logger.warn(message);
  } else {
    logger.info(message);
  }

  return store().upsertToast({ ...content, id, kind, message, duration: durationOf(kind, options) });
}

function ask(question: Question, input?: ConfirmRequest['input']): Promise<ConfirmAnswer> {
  const { title, message, confirmLabel = 'OK', cancelLabel = 'Cancel', danger = false } = question;

  return new Promise((resolve) =>
    store().requestConfirm({ title, message, confirmLabel, cancelLabel, danger, input, resolve }),
  );
}

const toastOf = (kind: ToastKind) => (message: string, options?: ToastOptions) =>
  showToast(kind, message, options);

/**
 * News, which nobody has asked for: during a show it waits for the end, and what only confirms something is dropped. A
 * press is answered with `notifyError` and its siblings below. Toast calls answer the toast's id.
 */
export const notify = Object.assign(
  (message: string, { type = 'info', ...options }: ToastOptions & { type?: ToastKind } = {}) =>
    showToast(type, message, options),
  {
    success: toastOf('success'),
    info: toastOf('info'),
    warning: toastOf('warning'),
    error: toastOf('error'),
    loading: toastOf('loading'),

    /** Withdraws a toast without running its callbacks. */
    dismiss: (id: string) => store().removeToast(id),

    banner(id: string, message: string, options: Partial<Omit<Banner, 'id' | 'message'>> = {}) {
      const { tone = 'warning', dismissible = true } = options;
      store().showBanner({ ...options, id, message, tone, dismissible });
    },
    dismissBanner: (id: string) => store().dismissBanner(id),

    async confirm(question: string | Question): Promise<boolean> {
      return (await ask(typeof question === 'string' ? { message: question } : question)) === true;
    },

    async prompt(question: string | (Question & ConfirmRequest['input'])): Promise<string | null> {
      const options = typeof question === 'string' ? { message: question } : question;
      const answer = await ask(options, {
        placeholder: options.placeholder,
        defaultValue: options.defaultValue,
      });
      return typeof answer === 'string' ? answer : null;
    },

    flash: (message: string) => store().showFlash(message),

    nudge: ({ tone = 'smart', frequencyCapped = false, ...nudge }: NudgeOptions) =>
      store().showNudge({ ...nudge, tone, frequencyCapped }),
    dismissNudge: (type: NudgeDismissal = 'auto') => store().dismissNudge(type),
  },
);

type Detail = string | ToastOptions;

const answerOf = (kind: Exclude<ToastKind, 'loading'>) => (message: string, detail?: Detail) =>
  notify[kind](message, {
    critical: true,
    ...(typeof detail === 'string' ? { description: detail } : detail),
  });

// These answer what the operator has just done, whether or not it worked. They show at once, also during a show and over a
// notice that lasts.
export const notifyInfo = answerOf('info');
export const notifySuccess = answerOf('success');
export const notifyWarning = answerOf('warning');
export const notifyError = answerOf('error');
