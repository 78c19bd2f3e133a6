import { FetchProvider } from '@firebase/auth/internal';
import {
  connectAuthEmulator,
  indexedDBLocalPersistence,
  initializeAuth,
  onAuthStateChanged,
  onIdTokenChanged,
  sendPasswordResetEmail,
  signInWithCustomToken,
  signInWithEmailAndPassword,
  signOut,
} from 'firebase/auth';
import type { CloudAuth } from '../CloudAuth';
import { type FirebaseSettings, firebaseApp } from './firebaseApp';

const TOO_MANY_REQUESTS = 429;

/**
 * At the start the library signs out whomever it remembers when the service fails in any way but by being out of reach.
 * So a service that is down, or something that answers in its place, counts as that.
 */
async function fetchFromService(...request: Parameters<typeof fetch>): Promise<Response> {
  const response = await fetch(...request);
  const { status, ok, url } = response;
  if (status >= 500 || status === TOO_MANY_REQUESTS) throw new Error(`The sign-in service answers ${status}`);

  if (ok && url.includes('accounts:lookup')) {
    const { users } = await response.clone().json();
    if (!Array.isArray(users)) throw new Error('The sign-in service names nobody');
  }
  return response;
}

/** Somebody who has signed in stays so over a restart. */
export function openAuth(settings: FirebaseSettings): CloudAuth {
  FetchProvider.initialize(fetchFromService);
  const auth = initializeAuth(firebaseApp(settings), { persistence: indexedDBLocalPersistence });
  if (settings.authEmulator) connectAuthEmulator(auth, settings.authEmulator, { disableWarnings: true });

  return {
    currentUser: () => auth.currentUser,
    onUserChanged: (listener) => onAuthStateChanged(auth, listener),
    onIdTokenChanged: (listener) => onIdTokenChanged(auth, listener),
    signInWithCustomToken: async (customToken) => (await signInWithCustomToken(auth, customToken)).user,
    signInWithEmail: async (email, password) =>
      (await signInWithEmailAndPassword(auth, email, password)).user,
    sendPasswordReset: (email) => sendPasswordResetEmail(auth, email),
    signOut: () => signOut(auth),
  };
}
