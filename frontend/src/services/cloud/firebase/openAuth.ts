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

/** Somebody who has signed in stays so over a restart. */
export function openAuth(settings: FirebaseSettings): CloudAuth {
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
