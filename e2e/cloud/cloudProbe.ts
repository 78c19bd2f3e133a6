/*
 * Opens the page's own cloud clients and hangs a probe on the global object, through which a test
 * can sign in, read, watch and appear. The watchers answer nothing themselves: they leave their
 * latest word in `heard`, where the test looks it up by path.
 */
import { errorCode } from '@shared/utils/errorName';
import { openAuth } from '@/services/cloud/firebase/openAuth';
import { openDb } from '@/services/cloud/firebase/openDb';
import { openPresenceDb } from '@/services/cloud/firebase/openPresenceDb';
import { SERVER_TIME } from '@/services/cloud/serverTime';

const settings = window.appAPI.cloudSettings?.firebase;
if (!settings) throw new Error('The page knows of no cloud');

const auth = openAuth(settings);
const db = openDb(settings);
const presence = openPresenceDb(settings);

/** What the listener of each path has said last. */
const heard: Record<string, unknown> = {};
/**
 * A refusal takes the place of the last value, so a test sees that the listener was turned away.
 */
const hearError = (path: string) => (error: unknown) => {
  heard[path] = { refused: errorCode(error) };
};

const probe = {
  heard: (path: string) => heard[path],

  async signIn({ email, password }: { email: string; password: string }) {
    await auth.signInWithEmail(email, password);
  },
  refreshIdToken: () => auth.currentUser()?.getIdToken(true),

  watchDocument(path: string) {
    db.watchDocument(path, {
      withCacheChanges: true,
      onPayload({ data, fromCache }) {
        // Set after the spread, so a field of the same name in the document can't hide it.
        heard[path] = { ...data, fromCache };
      },
      onError: hearError(path),
    });
  },

  /** Answers the code of a failure. */
  readDocument: (path: string) => db.readDocument(path).then(({ data }) => data, errorCode),

  watchPresence(path: string) {
    presence.watchValue(
      path,
      (value) => {
        heard[path] = value;
      },
      hearError(path),
    );
  },

  async appear(path: string) {
    // Asked for before the entry is written, so that a connection lost between the two leaves
    // nothing behind.
    await presence.removeOnDisconnect(path);
    await presence.set(path, { userId: auth.currentUser()?.uid, connectedAt: SERVER_TIME });
  },
};

declare global {
  var cloudProbe: typeof probe;
}

globalThis.cloudProbe = probe;
