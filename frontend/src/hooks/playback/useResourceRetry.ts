import { useEffect, useEffectEvent, useRef, useState } from 'react';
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
import { createRendererLogger } from '@/utils/logger';

interface ResourceRetryOptions {
  kind: ResourceKind;
  resourceId: string;
  suppressNotFoundToast?: boolean;
}

const BACKOFF_MS = [1000, 2000, 4000];

const logger = createRendererLogger('ResourceRetry');
/** One file shows on several surfaces, and must not raise a toast for each. */
const toastedKeys = new Set<string>();

function toastOnce(
  toastKey: string,
  kind: ResourceKind,
  { code, resourcePath, suggestedActions = [] }: ResourceErrorReport,
): void {
  if (toastedKeys.has(toastKey)) return;

  const [action] = suggestedActions;
  toastedKeys.add(toastKey);
  notify.error(errorTitleOf(code, kind), {
    id: toastKey,
    description: errorMessageOf(code, mediaNameOf(resourcePath)),
    action: action && { label: action.label, onClick: action.handler },
  });
}

/** Holds the load error of one picture or video. The element loads again whenever the error is dropped. */
export function useResourceRetry({ kind, resourceId, suppressNotFoundToast = false }: ResourceRetryOptions) {
  const [error, setError] = useState<ResourceError | null>(null);
  const retriesRun = useRef(0);
  const toastKey = `resource-error:media:${resourceId}`;

  const runAutomaticRetry = useEffectEvent(() => {
    retriesRun.current += 1;
    setError(null);
  });

  useEffect(() => {
    if (!error?.retryCount) return;

    const timer = setTimeout(runAutomaticRetry, BACKOFF_MS[error.retryCount - 1]);
    return () => clearTimeout(timer);
  }, [error]);

  function reportError(report: ResourceErrorReport): void {
    const isRetryDue =
      report.recoverable && mayPassByItself(report.code) && retriesRun.current < BACKOFF_MS.length;

    logger.once(`reported:${toastKey}`, 'error', 'Resource error reported', {
      kind,
      code: report.code,
      message: report.message,
    });
    setError({ ...report, retryCount: isRetryDue ? retriesRun.current + 1 : 0 });
    if (!(suppressNotFoundToast && report.code === 'NOT_FOUND')) toastOnce(toastKey, kind, report);
  }

  function retry(): void {
    retriesRun.current = 0;
    setError(null);
  }

  function clearError(): void {
    retry();
    notify.dismiss(toastKey);
  }

  return { error, reportError, retry, clearError };
}
