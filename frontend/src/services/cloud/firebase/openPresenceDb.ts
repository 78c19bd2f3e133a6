import {
  forceWebSockets,
  getDatabase,
  onDisconnect,
  onValue,
  ref,
  remove,
  serverTimestamp,
  set,
  update,
} from 'firebase/database';
import type { PresenceDb } from '../PresenceDb';
import { fillServerTime } from '../serverTime';
import { type FirebaseSettings, firebaseApp } from './firebaseApp';

export function openPresenceDb(settings: FirebaseSettings): PresenceDb {
  // Otherwise the SDK falls back to polling with script elements.
  forceWebSockets();
  const address = settings.databaseEmulator
    ? `${settings.databaseEmulator}?ns=${settings.projectId}`
    : settings.databaseUrl;
  const database = getDatabase(firebaseApp(settings), address);

  const nodeAt = (path: string) => ref(database, path);

  return {
    watchValue: (path, onValueChanged, onError) =>
      onValue(nodeAt(path), (snapshot) => onValueChanged(snapshot.val()), onError),
    set: async (path, record) => set(nodeAt(path), fillServerTime(record, serverTimestamp())),
    update: async (path, fields) => update(nodeAt(path), fillServerTime(fields, serverTimestamp())),
    remove: (path) => remove(nodeAt(path)),
    removeOnDisconnect: (path) => onDisconnect(nodeAt(path)).remove(),
    cancelOnDisconnect: (path) => onDisconnect(nodeAt(path)).cancel(),
  };
}
