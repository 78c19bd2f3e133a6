/*
 * Downloads one store preset, brings the library up to date and tells the operator the result. A
 * call that throws is turned into a failed reply, so that EXPLAIN can choose the message by error
 * code. The installing set in the catalog store marks the downloads under way, and the signed-out
 * message leads on to signInForStore.
 */
import type { StorePreset } from '@cloud/store';
import type { StoreInstallErrorCode, StoreInstallReply } from '@shared/bridge/store';
import { errorName } from '@shared/utils/errorName';
import { signInFromWorkspace, useBrowserSignInSession } from '@/services/account/signIn/browserSignInSession';
import { notifyError, notifySuccess, notifyWarning } from '@/stores/notifications/notify';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useStoreCatalog } from '@/stores/store/storeCatalog';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { loadStoreCatalog } from './loadStore';

const SOURCE = 'PremiumTab';

const logger = createRendererLogger('Store');

/** A sign-in that waits for the browser goes on there: its page is opened again, as it may have been closed. */
export function signInForStore(): void {
  const { phase, authUrl } = useBrowserSignInSession.getState();
  // An idle session starts a new sign-in. A waiting one that has an address opens it again, and in
  // any other phase the call does nothing.
  if (phase === 'idle') signInFromWorkspace();
  else if (phase.startsWith('waiting') && authUrl) void window.appAPI.shell.openExternal(authUrl);
}

/**
 * The Record type requires a handler for each error code, so a newly added code fails type
 * checking until it has one.
 */
const EXPLAIN: Record<StoreInstallErrorCode, () => void> = {
  signed_out: () =>
    notifyError('Sign in to install this preset.', {
      code: 'PRESET_INSTALL_SIGNED_OUT',
      source: SOURCE,
      action: { label: 'Sign in', onClick: signInForStore },
    }),
  unavailable() {
    notifyError("This preset isn't available right now.", {
      code: 'PRESET_INSTALL_UNAVAILABLE',
      source: SOURCE,
    });
    // The catalog still offered this preset, so it is loaded again, without holding up the
    // message.
    void loadStoreCatalog();
  },
  // The lookup has to wait until the call, as EXPLAIN cannot be read while its own literal is
  // being built.
  forbidden: () => EXPLAIN.failed(),
  failed: () =>
    notifyError("Couldn't download this preset.", {
      description: 'Try again in a moment.',
      code: 'PRESET_INSTALL_FAILED',
      source: SOURCE,
    }),
};

async function download(id: string): Promise<StoreInstallReply> {
  try {
    return await window.appAPI.store.downloadPreset(id);
  } catch (error) {
    logger.warn('Store install call failed', { id, error: errorName(error) });
    return { success: false, errorCode: 'failed' };
  }
}

/** Adds a design to the library and says how that went. A second click while it runs changes nothing. */
export async function installFromStore({ id, name }: Pick<StorePreset, 'id' | 'name'>): Promise<void> {
  const { installing } = useStoreCatalog.getState();
  // Nothing is awaited between this check and the marking below, so two quick clicks cannot both
  // get past it.
  if (installing.has(id)) return;

  if (!useOnlineStatusStore.getState().isOnline) {
    notifyWarning("You're offline. Connect to add presets.");
    return;
  }

  useStoreCatalog.setState({ installing: installing.union(new Set([id])) });
  const reply = await download(id);
  // Its videos are listed nowhere, but its card asks whether they are there.
  if (reply.success)
    await Promise.all([useUnifiedStore.getState().media.loadFromDisk(), usePresetStore.getState().refresh()]);
  // Starts from the state of this moment, not from the set read at the beginning. If a second
  // preset began downloading meanwhile, it stays marked when this one is taken out.
  useStoreCatalog.setState((state) => ({ installing: state.installing.difference(new Set([id])) }));

  if (reply.success) notifySuccess(`Added "${name}" to your library`);
  else EXPLAIN[reply.errorCode]();
}
