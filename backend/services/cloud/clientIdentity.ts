import { errorName } from '@shared/utils/errorName';
import { createLogger } from '../../utils/logger';

/** Which program and computer are calling, for the history that the web service keeps of each change. */
interface ClientIdentity {
  appVersion?: string | null;
  seatId?: string | null;
  deviceId?: string | null;
}

type ClientIdentityProvider = () => ClientIdentity | null;

const CLIENT_HEADER = 'X-OV-Client';
const SEAT_HEADER = 'X-OV-Seat';
const DEVICE_HEADER = 'X-OV-Device';
const MAX_CLIENT_HEADER_CHARS = 40;

const VERSION_PATTERN = /^\d{1,4}\.\d{1,4}\.\d{1,4}(-[A-Za-z0-9.]{1,16})?$/;
const SEAT_PATTERN = /^[\w-]{1,100}$/;
const DEVICE_PATTERN = /^[\w.:-]{1,256}$/;

const log = createLogger('ClientIdentity');

let provider: ClientIdentityProvider | null = null;

/** Called for every authenticated request to the web API. */
export function setClientIdentityProvider(next: ClientIdentityProvider | null): void {
  provider = next;
}

function clientHeaderValue(appVersion: string | null | undefined): string {
  const value = `desktop/${appVersion}`;
  const isAccepted = VERSION_PATTERN.test(appVersion ?? '') && value.length <= MAX_CLIENT_HEADER_CHARS;
  return isAccepted ? value : 'desktop';
}

/** What is unknown or not of the service's form is left out, never repaired. */
export function clientIdentityHeaders(): Record<string, string> {
  try {
    const identity = provider?.();
    if (!identity) return {};

    const { appVersion, seatId, deviceId } = identity;
    return {
      [CLIENT_HEADER]: clientHeaderValue(appVersion),
      ...(seatId && SEAT_PATTERN.test(seatId) && { [SEAT_HEADER]: seatId }),
      ...(deviceId && DEVICE_PATTERN.test(deviceId) && { [DEVICE_HEADER]: deviceId }),
    };
  } catch (error) {
    // The message could hold a path under the user's home folder.
    log.once('provider', 'warn', 'Client identity provider failed', { code: errorName(error) });
    return {};
  }
}
