/*
 * Adapts the Firebase Realtime Database to `PresenceDb`. Paths become references into one
 * database, and `set` and `update` swap `SERVER_TIME` for the SDK's placeholder. A standing
 * listener tracks the connection, and `replaceNow` consults it before it writes.
 */
import {
  forceWebSockets,
  getDatabase,
  onDisconnect,
  onValue,
  ref,
  remove,
  runTransaction,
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
  // The emulator reads the database name from `ns`: project "demo" gives an address ending in
  // "?ns=demo".
  const address = settings.databaseEmulator
    ? `${settings.databaseEmulator}?ns=${settings.projectId}`
    : settings.databaseUrl;
  const database = getDatabase(firebaseApp(settings), address);

  const nodeAt = (path: string) => ref(database, path);

  let isConnected = false;
  onValue(nodeAt('.info/connected'), (snapshot) => {
    isConnected = snapshot.val() === true;
  });

  return {
    watchValue: (path, onValueChanged, onError) =>
      onValue(nodeAt(path), (snapshot) => onValueChanged(snapshot.val()), onError),
    set: async (path, record) => set(nodeAt(path), fillServerTime(record, serverTimestamp())),
    update: async (path, fields) => update(nodeAt(path), fillServerTime(fields, serverTimestamp())),
    remove: (path) => remove(nodeAt(path)),
    async replaceNow(path, record) {
      // The one kind of write that the library gives up with the connection that carries it.
      const replace = () => (isConnected ? record : undefined);
      // Keeps this page's own listeners from hearing a value before the transaction has settled.
      const { committed } = await runTransaction(nodeAt(path), replace, { applyLocally: false });
      if (!committed) throw new Error('The realtime database is out of reach');
    },
    removeOnDisconnect: (path) => onDisconnect(nodeAt(path)).remove(),
    cancelOnDisconnect: (path) => onDisconnect(nodeAt(path)).cancel(),
  };
}
