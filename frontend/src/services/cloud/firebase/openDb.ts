import { isRecord } from '@shared/utils/isRecord';
import {
  collection,
  type DocumentSnapshot,
  doc,
  getDocFromServer,
  getDocsFromServer,
  initializeFirestore,
  onSnapshot,
  orderBy,
  persistentLocalCache,
  persistentSingleTabManager,
  query,
  runTransaction,
  serverTimestamp,
  setDoc,
  startAt,
  Timestamp,
  type Transaction,
} from 'firebase/firestore';
import type { CloudCollection, CloudDb, CloudDocument, CloudFields } from '../CloudDb';
import { fillServerTime } from '../serverTime';
import { type FirebaseSettings, firebaseApp } from './firebaseApp';

function withDates(value: unknown): unknown {
  if (value instanceof Timestamp) return value.toDate();
  if (Array.isArray(value)) return value.map(withDates);
  return isRecord(value) ? fieldsWithDates(value) : value;
}

function fieldsWithDates(fields: CloudFields): CloudFields {
  return Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, withDates(value)]));
}

function toCloudDocument(snapshot: DocumentSnapshot): CloudDocument {
  const data = snapshot.data({ serverTimestamps: 'estimate' });
  return {
    id: snapshot.id,
    data: data ? fieldsWithDates(data) : null,
    fromCache: snapshot.metadata.fromCache,
  };
}

/** The page's one connection: the SDK refuses a second, and the listeners and single reads share it. */
export function openDb(settings: FirebaseSettings): CloudDb {
  const emulator = settings.firestoreEmulator && new URL(settings.firestoreEmulator);

  const store = initializeFirestore(firebaseApp(settings), {
    ...(emulator && { host: emulator.host, ssl: emulator.protocol === 'https:' }),
    // A church's filter or virus scanner may hold back a response that stays open.
    experimentalForceLongPolling: true,
    // A page that is loaded again after a crash takes the copy over from the one that died.
    localCache: persistentLocalCache({ tabManager: persistentSingleTabManager({ forceOwnership: true }) }),
  });

  const documentAt = (path: string) => doc(store, path);
  const toStored = (data: CloudFields) => fillServerTime(data, serverTimestamp());

  /** The library keeps any other write on disk, and sends it whenever the network is back. */
  const writeNow = (change: (write: Transaction) => void) =>
    runTransaction(store, async (write) => change(write), { maxAttempts: 1 });

  function queryOf({ path, orderBy: field, from }: CloudCollection) {
    const documents = collection(store, path);
    if (field === undefined) return query(documents);
    return query(documents, orderBy(field), ...(from === undefined ? [] : [startAt(from)]));
  }

  return {
    readDocument: async (path) => toCloudDocument(await getDocFromServer(documentAt(path))),
    readCollection: async (documents) =>
      (await getDocsFromServer(queryOf(documents))).docs.map(toCloudDocument),

    watchDocument: (path, { onPayload, onError, withCacheChanges = false }) =>
      onSnapshot(
        documentAt(path),
        { includeMetadataChanges: withCacheChanges },
        (snapshot) => onPayload(toCloudDocument(snapshot)),
        onError,
      ),
    watchCollection: (documents, { onPayload, onError }) =>
      onSnapshot(
        queryOf(documents),
        // Also tells when the service confirms what this computer had.
        { includeMetadataChanges: true },
        ({ docs, metadata }) => {
          if (!metadata.fromCache) onPayload(docs.map(toCloudDocument));
        },
        onError,
      ),

    setDocument: (path, data) => writeNow((write) => write.set(documentAt(path), toStored(data))),
    deleteDocuments: (paths) =>
      writeNow((write) => {
        for (const path of paths) write.delete(documentAt(path));
      }),
    mergeIntoDocument: async (path, data) => setDoc(documentAt(path), toStored(data), { merge: true }),
  };
}
