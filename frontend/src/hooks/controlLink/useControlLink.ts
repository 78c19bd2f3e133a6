/*
 * Follows the link's status and sends the changes made on the settings page. Each change goes
 * through one path that marks the page busy, takes the answer as the new status and reports a
 * failure. Two refs remember whether a pairing code is shown or asked for, so that leaving the
 * page can close it.
 */
import type { ControlLinkStatus } from '@shared/controlLink/status';
import { errorName } from '@shared/utils/errorName';
import { useEffect, useRef, useState } from 'react';
import { followControlLinkStatus } from '@/services/controlLink/followStatus';
import { notifyError } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('ControlLinkSettings');

/** The link's status and its changes, for the settings page. No pairing code outlives that page. */
export function useControlLink() {
  const { controlLink } = window.appAPI;
  const [status, setStatus] = useState<ControlLinkStatus | null>(null);
  const [busy, setBusy] = useState(false);
  // These are refs because the cleanup on leaving belongs to the first render, and would see only
  // that render's state.
  const isAskingForCode = useRef(false);
  const hasCode = useRef(false);

  useEffect(() => {
    hasCode.current = Boolean(status?.pairingCode);
    // The mark stays while the request runs and falls once `busy` is false; from then on the
    // status tells whether there is a code.
    isAskingForCode.current &&= busy;
  }, [status, busy]);

  useEffect(() => {
    const stopFollowing = followControlLinkStatus(setStatus, () =>
      notifyError("Couldn't load the Stream Deck and Companion settings."),
    );

    return () => {
      stopFollowing();
      // Requests are served in order, so this also closes a code that has been asked for and not yet shown.
      if (!hasCode.current && !isAskingForCode.current) return;

      window.appAPI.controlLink
        .stopPairing()
        .catch((error) => logger.warn('Could not close pairing on leave', errorName(error)));
    };
  }, []);

  // The request is already under way when it is passed in. A failure leaves the last status
  // standing and is caught here, so callers get no rejection.
  async function change(request: Promise<ControlLinkStatus>, failure = "Couldn't change that. Try again.") {
    setBusy(true);
    try {
      setStatus(await request);
    } catch (error) {
      logger.warn('Control link change failed', errorName(error));
      notifyError(failure);
    } finally {
      setBusy(false);
    }
  }

  return {
    status,
    busy,
    setEnabled: (enabled: boolean) => change(controlLink.setEnabled(enabled)),
    setNetworkAllowed: (allowed: boolean) => change(controlLink.setNetworkAllowed(allowed)),
    stopPairing: () => change(controlLink.stopPairing()),
    removeDevice: (clientId: string) =>
      change(controlLink.removeDevice(clientId), "Couldn't remove that device. Try again."),

    startPairing() {
      // Set before the request goes out, so leaving the page right afterwards still closes the
      // code.
      isAskingForCode.current = true;
      return change(controlLink.startPairing());
    },
  };
}
