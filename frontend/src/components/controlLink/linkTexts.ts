/*
 * Holds the texts of the control link's settings and the functions that turn its status, pairing
 * code and connection times into words.
 */
import type { ControlClient } from '@shared/controlLink/protocol';
import type { ControlLinkStatus, DeviceStatus, ListenFailure } from '@shared/controlLink/status';
import { countOf } from '@shared/utils/countOf';
import { DAY_MS } from '@shared/utils/durations';

export const CONTROL_LINK_TITLE = 'Stream Deck and Companion';

/**
 * Typed as a full record, so a new kind without a label fails the type check.
 */
export const CLIENT_KIND_LABELS: Record<ControlClient['kind'], string> = {
  streamdeck: 'Stream Deck',
  companion: 'Companion',
  other: 'Controller',
};

const FAILURE_TEXTS: Record<ListenFailure, string> = {
  portsInUse: 'Other apps are using the ports that Orvane needs. Close them, then turn this off and on.',
  networkUnavailable:
    "Couldn't open the connection for other computers. Check the network, then turn this off and on.",
  other: "Couldn't start. Check that this computer's keychain is unlocked, then turn this off and on.",
};

export function linkStatusLine({ enabled, listening, devices }: ControlLinkStatus): string {
  if (listening.state === 'failed') return FAILURE_TEXTS[listening.reason];
  // Switched on but not yet listening counts as starting. Past this line the listener is running,
  // so its port and network can be read.
  if (listening.state === 'off') return enabled ? 'Starting.' : 'Off. No device can control Orvane.';

  const reach = listening.network ? 'this computer and your network' : 'this computer';
  const connected = devices.filter((device) => device.connected).length;
  const presence = connected > 0 ? `${countOf(connected, 'device')} connected.` : 'No device is connected.';
  return `Ready for ${reach} on port ${listening.port}. ${presence}`;
}

/**
 * "123456" becomes "123 456". A code that isn't exactly six digits is returned unchanged.
 */
export function formatPairingCode(code: string): string {
  return code.replace(/^(\d{3})(\d{3})$/, '$1 $2');
}

export function lastConnectedText(device: Pick<DeviceStatus, 'connected' | 'lastConnectedAt'>, now: number) {
  if (device.connected) return 'Connected now';
  if (device.lastConnectedAt === null) return 'Not connected yet';

  const startOfDay = (time: number) => new Date(time).setHours(0, 0, 0, 0);
  // Counts calendar days between local midnights, not spans of 24 hours: 23:50 to 00:10 is one
  // day. Rounding absorbs a clock change, as 23/24 still gives 1.
  const days = Math.round((startOfDay(now) - startOfDay(device.lastConnectedAt)) / DAY_MS);
  // Below zero means that the stored time lies on a later day than `now`, for example after the
  // clock was set back.
  if (days <= 0) return 'Last connected today';
  if (days === 1) return 'Last connected yesterday';
  if (days < 7) return `Last connected ${days} days ago`;

  const date = new Date(device.lastConnectedAt).toLocaleDateString([], { month: 'short', day: 'numeric' });
  return `Last connected on ${date}`;
}
