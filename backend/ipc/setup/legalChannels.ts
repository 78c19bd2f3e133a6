/*
 * Puts a queue between the acceptances that the page reports and the account API. The queue gets
 * the settings store, a sign-in check and a function that posts one acceptance.
 */
import { legalChannels } from '@shared/bridge/account';
import { LegalAcceptanceQueue } from '../../services/account/LegalAcceptanceQueue';
import { orvaneApi } from '../../services/cloud/apiClient';
import { addTokenChangeListener, getCurrentToken } from '../../services/cloud/idTokenBridge';
import { handle } from '../handlerEntry';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

/** Copies what the operator agrees to into their account: when it happens, at every start and at every sign-in. */
export function registerLegalChannels(
  registry: IPCRegistry,
  { shell, store }: Pick<IpcDependencies, 'shell' | 'store'>,
): void {
  // Nothing here catches this, so it reaches the caller before a channel is bound or a listener
  // added.
  if (!store) throw new Error('There is no settings store');

  const queue = new LegalAcceptanceQueue({
    store,
    appVersion: shell.app.getVersion(),
    isSignedIn: () => getCurrentToken() !== null,
    // The time comes from the record, not from the moment of the call, so a late delivery still
    // tells when the operator agreed.
    deliver: ({ doc, version, appVersion, acceptedAt }) =>
      orvaneApi.post('/api/legal/acceptance', {
        doc,
        version,
        app_version: appVersion,
        accepted_at: acceptedAt,
      }),
  });

  registry.bind(handle(legalChannels.recordAcceptance, (_event, acceptance) => queue.record(acceptance)));
  addTokenChangeListener((token) => {
    // The listener is also called when the token is lost, and then there is no account to deliver
    // to.
    if (token) void queue.flush();
  });
  void queue.flush();
}
