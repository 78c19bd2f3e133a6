/*
 * Connects the main process's cloud calls to the page where the user is signed in. Tokens and the
 * companion scope come in over bound channels; requests for a fresh token go out with an id, and
 * their replies return on a channel of their own. Each call to the web API can also be described
 * by app version, device and seat.
 */
import { companionScopeChannels, identityTokenChannels } from '@shared/bridge/identity';
import { errorName } from '@shared/utils/errorName';
import { getDeviceId } from '../../services/account/deviceId';
import { useNetwork } from '../../services/cloud/apiClient';
import { setClientIdentityProvider } from '../../services/cloud/clientIdentity';
import { getCloudSettings } from '../../services/cloud/cloudSettings';
import { getCompanionScope, setCompanionScope } from '../../services/cloud/companionScope';
import {
  connectIdTokenBridge,
  receiveIdToken,
  receiveRefreshedToken,
} from '../../services/cloud/idTokenBridge';
import { registerWakeResync } from '../../services/cloud/wakeResync';
import { syncAllNow } from '../../services/sync/controls/syncControls';
import { createLogger } from '../../utils/logger';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';

const log = createLogger('CloudSetup');

/** Lets the main process call the cloud as whoever is signed in, and for the seat that they chose, in the page. */
export function registerCloudChannels(registry: IPCRegistry, deps: IpcDependencies): void {
  useNetwork(deps.shell.network);
  wireClientIdentity(deps);

  registry.bind(handle(identityTokenChannels.setIdToken, (_event, token) => receiveIdToken(token)));
  registry.bind(
    handle(identityTokenChannels.sendRefreshedToken, (_event, reply) => receiveRefreshedToken(reply)),
  );
  // The main window is looked up at each request, as it can change. The answer is false when there
  // is no page to ask.
  connectIdTokenBridge((requestId) =>
    pushTo(deps.getMainWindow(), identityTokenChannels.onRefreshRequest, { requestId }),
  );

  registry.bind(handle(companionScopeChannels.setScope, (_event, scope) => setCompanionScope(scope)));

  if (getCloudSettings().firebase) registerWakeResync(deps.shell.power, syncAllNow);
}

/** Tells the web API which computer made a change, for the church's history. */
function wireClientIdentity({ shell, paths }: IpcDependencies): void {
  const appVersion = shell.app.getVersion();
  // Undefined means that the id was never asked for, null that it is still being read or could not
  // be read, and a string is the id itself.
  let deviceId: string | null | undefined;

  /** The requests before the answer go without it. */
  function readDeviceId(): void {
    // Set before the read begins, so that further requests do not start a second one. After a
    // failed read it stays null, and nothing tries again in this session.
    deviceId = null;
    getDeviceId(paths.userData).then(
      (id) => {
        deviceId = id;
      },
      (error) => log.warn('Device id unavailable for the client header', { code: errorName(error) }),
    );
  }

  // The first call starts the read and returns at once, without waiting for the id. The seat is
  // read on each call, so a new choice counts from the next one.
  setClientIdentityProvider(() => {
    if (deviceId === undefined) readDeviceId();
    return { appVersion, deviceId, seatId: getCompanionScope().seatId };
  });
}
