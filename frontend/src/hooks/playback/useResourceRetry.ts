import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  errorMessageOf,
  errorTitleOf,
  mayPassByItself,
  type ResourceError,
  type ResourceErrorReport,
  type ResourceKind,
} from '@/services/playback/errors/resourceError';
import { notify } from '@/stores/notifications/notify';
import { mediaNameOf } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { SurfaceContext } from '../outputs/surfaceContext';

interface ResourceRetryOptions {
  kind: ResourceKind;
  resourceId: string;
  /** The congregation sees it. */
  isOnScreen: boolean;
  suppressNotFoundToast?: boolean;
}

const BACKOFF_MS = [1000, 2000, 4000];
/** A screen has nothing else to show, and most failures are gone at once. */
const SCREEN_BACKOFF_MS = [0, 1000, 4000];
/** What fails after so long had recovered, and gets all of its retries again. */
const RECOVERED_MS = 10_000;

const logger = createRendererLogger('ResourceRetry');
/** One file shows on several surfaces, and must not raise a toast for each. One about a screen can't wait. */
const toastedKeys = new Set<string>();

const screenKeyOf = (toastKey: string) => `screen:${toastKey}`;

function toastOnce(
  toastKey: string,
  kind: ResourceKind,
  { code, resourcePath, suggestedActions = [] }: ResourceErrorReport,
  isOnScreen: boolean,
): void {
  const key = isOnScreen ? screenKeyOf(toastKey) : toastKey;
  if (toastedKeys.has(key)) return;

  const [action] = suggestedActions;
  toastedKeys.add(key);
  notify.error(errorTitleOf(code, kind), {
    id: toastKey,
    critical: isOnScreen,
    description: errorMessageOf(code, mediaNameOf(resourcePath)),
    action: action && { label: action.label, onClick: action.handler },
  });
}

/** Holds the load error of one picture or video. The element loads again whenever the error is dropped. */
export function useResourceRetry({
  kind,
  resourceId,
  isOnScreen,
  suppressNotFoundToast = false,
}: ResourceRetryOptions) {
  const [error, setError] = useState<ResourceError | null>(null);
  const retriesRun = useRef(0);
  const failedAt = useRef<number | null>(null);
  const toastKey = `resource-error:media:${resourceId}`;
  const backoffMs = isOnScreen ? SCREEN_BACKOFF_MS : BACKOFF_MS;
  const role = use(SurfaceContext)?.role;

  const runAutomaticRetry = useEffectEvent(() => {
    retriesRun.current += 1;
    setError(null);
  });

  useEffect(() => {
    if (!error?.retryCount) return;

    const timer = setTimeout(runAutomaticRetry, backoffMs[error.retryCount - 1]);
    return () => clearTimeout(timer);
  }, [error, backoffMs]);

  const hasGivenUp = error?.retryCount === 0;
  useEffect(() => {
    if (!hasGivenUp || !role) return;
    return useUnifiedStore.subscribe(({ outputs }) => outputs.frames[role]?.frameId, retryWithNewFrame);
  }, [hasGivenUp, role]);

  function reportError(report: ResourceErrorReport): void {
    const now = performance.now();
    if (now - (failedAt.current ?? now) > RECOVERED_MS) retriesRun.current = 0;
    failedAt.current = now;

    const mayPass = isOnScreen || (report.recoverable && mayPassByItself(report.code));
    const isRetryDue = mayPass && retriesRun.current < backoffMs.length;

    logger.once(`reported:${toastKey}`, 'error', 'Resource error reported', {
      kind,
      code: report.code,
      message: report.message,
    });
    setError({ ...report, retryCount: isRetryDue ? retriesRun.current + 1 : 0 });
    // What the first try mends is no news.
    const isNews = !isRetryDue || retriesRun.current > 0;
    if (isNews && !(suppressNotFoundToast && report.code === 'NOT_FOUND'))
      toastOnce(toastKey, kind, report, isOnScreen);
  }

  const retryWithNewFrame = useEffectEvent(() => retry());

  function retry(): void {
    retriesRun.current = 0;
    setError(null);
  }

  function clearError(): void {
    retry();
    notify.dismiss(toastKey);
  }

  /** Takes back what the operator was told once the picture or video shows after all. */
  function noteShown(): void {
    if (failedAt.current === null || !toastedKeys.delete(screenKeyOf(toastKey))) return;
    notify.dismiss(toastKey);
  }

  return { error, reportError, retry, clearError, noteShown };
}
