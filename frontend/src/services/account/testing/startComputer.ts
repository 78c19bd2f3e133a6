/*
 * Opens the account code afresh against a made-up cloud, bridge and `fetch`, so that a test can
 * act as one computer. Storage, mocks and globals are in place before the dynamic imports, because
 * modules may read them while they load. What is handed back shares one `cloud`, one current user
 * and one `church` through closures: a test changes `cloud` or calls `report`, then looks at
 * `account`, `layer` or `toasts`. The test itself calls `follow`, `signOut` and `joinChurch`.
 */
import type { CompanionScope } from '@shared/bridge/identity';
import { vi } from 'vitest';
import type { CloudAuth, CloudUser } from '@/services/cloud/CloudAuth';
import type { CloudDb, CloudFields } from '@/services/cloud/CloudDb';
// Every test loads the page anew. The first load is the slow one, and here it takes none of a test's time.
import '../followAccount';

const GRACE = { name: 'Grace Chapel', ownerId: 'ruth' };
const HALL = { name: 'Main hall', isDefault: true };

/**
 * Its ids agree with the default documents below: `users/sam`, `teams/grace` and
 * `teams/grace/seats/hall`. Change one side and the kept sign-in points at nothing.
 */
export const KEPT_SIGN_IN = {
  currentUser: { uid: 'sam', teamId: 'grace', role: 'operator' },
  currentTeam: { id: 'grace', ...GRACE },
  lastSeatId: 'hall',
};

interface Computer {
  /** What the last run has left in the page's storage. */
  kept?: object;
  /** Who the sign-in service still knows from then. */
  signedIn?: boolean;
  /**
   * Holds only until somebody has signed in here; see `resolveAccountSetup` below.
   */
  needsFirstSignIn?: boolean;
  /** Whose library it holds. */
  church?: string;
  /**
   * By path. They are added to the default documents, and replace one of the same path.
   */
  documents?: Record<string, CloudFields>;
}

/** A page that has just been opened, with a cloud that the test can change under it. */
export async function startComputer({
  kept,
  signedIn = false,
  needsFirstSignIn = false,
  church = 'grace',
  documents = {},
}: Computer = {}) {
  // Makes the imports below build new stores. Without it, they would still hold the state of the
  // test before.
  vi.resetModules();
  localStorage.clear();
  if (kept) localStorage.setItem('kesrin-auth', JSON.stringify({ state: kept, version: 2 }));

  const cloud = {
    documents: {
      'users/sam': { teamId: 'grace', email: 'sam@grace.example', role: 'operator' },
      'teams/grace': GRACE,
      'teams/grace/seats/hall': HALL,
      ...documents,
    } as Record<string, CloudFields | undefined>,
    /** Rejects every read with this. */
    failure: undefined as string | undefined,
    /** Answers no read at all. */
    isSilent: false,
    claims: [] as object[],
    /** By their connections. */
    released: [] as string[],
    // A function, since the body of a `Response` can be read only once and each claim needs its
    // own. A test may put in one that answers late or refuses.
    claimAnswer: (): Response | Promise<Response> => Response.json({ connectionId: 'c1' }),
  };

  const sam: CloudUser = {
    uid: 'sam',
    email: 'sam@grace.example',
    displayName: null,
    getIdToken: async () => 'token',
  };
  const listeners: Array<(user: CloudUser | null) => void> = [];
  let user = signedIn ? sam : null;

  // Sets the user before telling the listeners, so that one which asks `currentUser` meanwhile
  // gets the same answer.
  function report(next: CloudUser | null): void {
    user = next;
    for (const listener of listeners) listener(next);
  }
  function listen(listener: (user: CloudUser | null) => void) {
    listeners.push(listener);
    // The first report comes after the caller's own code has run on, and tells of the user at that
    // moment, not at the time of subscribing.
    queueMicrotask(() => listener(user));
    return () => {};
  }

  const auth: CloudAuth = {
    currentUser: () => user,
    onUserChanged: listen,
    onIdTokenChanged: listen,
    // Signing in only answers the user. The listeners hear of it when the test calls
    // `report(sam)`, whereas `signOut` reports by itself.
    signInWithCustomToken: async () => sam,
    signInWithEmail: async () => sam,
    sendPasswordReset: async () => {},
    signOut: async () => report(null),
  };

  // Silence wins over failure when both are set. `value` is a function so that the documents are
  // looked up at the time of the read, after any change by the test.
  async function answer<Value>(value: () => Value): Promise<Value> {
    if (cloud.isSilent) return new Promise(() => {});
    if (cloud.failure) throw Object.assign(new Error(cloud.failure), { code: cloud.failure });
    return value();
  }
  // The id is the last part of the path, `hall` for `teams/grace/seats/hall`. A path without a
  // document answers null data instead of rejecting.
  const documentAt = (path: string) => ({
    id: path.split('/').at(-1) ?? '',
    data: cloud.documents[path] ?? null,
    fromCache: false,
  });
  const db: Partial<CloudDb> = {
    readDocument: (path) => answer(() => documentAt(path)),
    readCollection: ({ path }) =>
      answer(() =>
        Object.keys(cloud.documents)
          .filter((key) => key.startsWith(`${path}/`))
          .map(documentAt),
      ),
    watchDocument: () => () => {},
  };
  // `doMock` is not hoisted as `vi.mock` is, so it may use `auth` and `db` from above, but it
  // reaches only modules imported after it.
  vi.doMock('@/services/cloud/cloudClient', () => ({
    getCloudAuth: async () => auth,
    getCloudDb: async () => db,
  }));

  const setIdToken = vi.fn<(token: string | null) => void>();
  vi.stubGlobal('authAPI', { setIdToken, onRefreshRequest: () => () => {} });
  vi.stubGlobal('requestIdleCallback', (run: () => void) => queueMicrotask(run));
  const sharedScopes: CompanionScope[] = [];
  vi.stubGlobal('companionAPI', { setScope: (scope: CompanionScope) => sharedScopes.push(scope) });
  vi.stubGlobal('librarySyncAPI', { sendLastChanges: async () => 'sent' });
  vi.stubGlobal('appAPI', {
    cloudSettings: { firebase: {}, webApiUrl: 'https://api.example', websiteUrl: 'https://example' },
    app: {
      resolveAccountSetup: async ({ signedInHere }: { signedInHere: boolean }) => ({
        ok: true,
        needsFirstSignIn: needsFirstSignIn && !signedInHere,
      }),
      markComputerSignedIn: async () => ({ ok: true }),
      // Asking without confirmation changes nothing. On a computer of `grace`, an unconfirmed
      // `hope` answers `belongs: false`; once confirmed, `church` is `hope` and the answer is
      // true.
      async joinChurch({ teamId, isConfirmed }: { teamId: string; isConfirmed: boolean }) {
        if (isConfirmed) church = teamId;
        return { ok: true, belongs: church === teamId };
      },
    },
    connectivity: { isOnline: async () => true },
    system: { getDeviceLabel: async () => 'Booth-Mac.local' },
    getDeviceId: async () => 'device',
  });
  vi.stubGlobal('fetch', async (url: string, { body }: { body?: string }) => {
    if (url.endsWith('/disconnect')) cloud.released.push(JSON.parse(body ?? '').connectionId);
    // `/disconnect` does not end with `/connect`, slash included, so a release is noted above and
    // gets the empty answer here, without counting as a claim.
    if (!url.endsWith('/connect')) return Response.json({});
    cloud.claims.push(JSON.parse(body ?? ''));
    return cloud.claimAnswer();
  });

  const { useAccountStore, selectAccountLayer } = await import('@/stores/account/accountStore');
  const { useUnifiedStore } = await import('@/stores/unifiedStore');
  const { useNotificationStore } = await import('@/stores/notifications/notificationStore');
  const { letShowRun } = await import('@/stores/live/testing/letShowRun');
  const { followAccount } = await import('../followAccount');
  const { signOutCleanly } = await import('../signOut');
  const { joinChurch } = await import('../joinChurch');
  // Marks the workspace as loaded, and keeps the other fields of `init`.
  useUnifiedStore.setState((state) => ({ init: { ...state.init, status: 'ready' } }));

  return {
    cloud,
    letShowRun,
    sam,
    report,
    setIdToken,
    /** The churches for which the main process was told to work, in turn. */
    syncedChurches: () => [...new Set(sharedScopes.map(({ teamId }) => teamId).filter(Boolean))],
    account: useAccountStore.getState,
    layer: () => selectAccountLayer(useAccountStore.getState()),
    follow: followAccount,
    signOut: signOutCleanly,
    joinChurch,
    toasts: () => useNotificationStore.getState().toasts.map(({ message }) => message),
  };
}
