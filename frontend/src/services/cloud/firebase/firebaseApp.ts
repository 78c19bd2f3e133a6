/*
 * Gives sign-in, documents and presence one shared Firebase app.
 */
import type { CloudSettings } from '@shared/config/cloudSettings';
import { type FirebaseApp, initializeApp } from 'firebase/app';

export type FirebaseSettings = NonNullable<CloudSettings['firebase']>;

/** The same one each time. */
export function firebaseApp({ apiKey, projectId }: FirebaseSettings): FirebaseApp {
  // Given equal options again, the SDK returns the existing app.
  return initializeApp({ apiKey, projectId });
}
