import type { ControlLinkStatus } from '@shared/controlLink/status';
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('ControlLink');

/** Gives the link's status now and at every change. */
export function followControlLinkStatus(
  onStatus: (status: ControlLinkStatus) => void,
  onUnreadable?: () => void,
): () => void {
  const { controlLink } = window.appAPI;
  let wantsAnswer = true;

  const unsubscribe = controlLink.onStatus((status) => {
    // A push is never older than the answer that is still on its way.
    wantsAnswer = false;
    onStatus(status);
  });

  controlLink.getStatus().then(
    (status) => wantsAnswer && onStatus(status),
    (error) => {
      logger.warn('Could not read the control link status', errorName(error));
      if (wantsAnswer) onUnreadable?.();
    },
  );

  return () => {
    wantsAnswer = false;
    unsubscribe();
  };
}
