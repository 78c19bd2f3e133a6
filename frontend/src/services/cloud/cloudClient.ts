import { ABSENT_DB, ABSENT_PRESENCE } from './absentServices';
import type { CloudAuth } from './CloudAuth';
import type { CloudDb } from './CloudDb';
import type { PresenceDb } from './PresenceDb';

// The library behind these is large, so each part of it is loaded when it is first asked for. One that cannot be
// loaded stays so for the life of the page.
let auth: Promise<CloudAuth> | undefined;
let db: Promise<CloudDb> | undefined;
let presenceDb: Promise<PresenceDb> | undefined;

const firebaseSettings = () => window.appAPI.cloudSettings?.firebase;

async function openAuth(): Promise<CloudAuth> {
  const settings = firebaseSettings();
  if (!settings) throw new Error('Sign-in is not set up');

  const firebase = await import('./firebase/openAuth');
  return firebase.openAuth(settings);
}

async function openDb(): Promise<CloudDb> {
  const settings = firebaseSettings();
  if (!settings) return ABSENT_DB;

  const firebase = await import('./firebase/openDb');
  // Without it the first requests would go out as nobody's.
  await getCloudAuth();
  return firebase.openDb(settings);
}

async function openPresenceDb(): Promise<PresenceDb> {
  const settings = firebaseSettings();
  if (!settings?.databaseUrl && !settings?.databaseEmulator) return ABSENT_PRESENCE;

  const firebase = await import('./firebase/openPresenceDb');
  await getCloudAuth();
  return firebase.openPresenceDb(settings);
}

/** Fails where no cloud is set. */
export function getCloudAuth(): Promise<CloudAuth> {
  auth ??= openAuth();
  return auth;
}

export function getCloudDb(): Promise<CloudDb> {
  db ??= openDb();
  return db;
}

export function getPresenceDb(): Promise<PresenceDb> {
  presenceDb ??= openPresenceDb();
  return presenceDb;
}
