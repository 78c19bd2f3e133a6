import { errorFields } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';

const DATABASE = 'sundayPosts';
const STORE = 'begunWeeks';

const logger = createRendererLogger('SundayPostsMaking');

const keyOf = (teamId: string, serviceId: string) => `${teamId} ${serviceId}`;

/** Whether this computer began to create the posts of a service and was stopped before the last. */
export async function isWeekBegun(teamId: string, serviceId: string): Promise<boolean> {
  try {
    return (await access('readonly', (weeks) => weeks.count(keyOf(teamId, serviceId)))) > 0;
  } catch (error) {
    logger.warn('The unfinished posts could not be read', errorFields(error));
    return false;
  }
}

export async function noteWeekBegun(teamId: string, serviceId: string, isBegun: boolean): Promise<void> {
  const key = keyOf(teamId, serviceId);
  try {
    await access<unknown>('readwrite', (weeks) => (isBegun ? weeks.put(Date.now(), key) : weeks.delete(key)));
  } catch (error) {
    logger.warn('The unfinished posts could not be noted', errorFields(error));
  }
}

/**
 * Answers once it is on disk. Local storage gets there only seconds later, and a crash among the first posts would take
 * the note with it.
 */
async function access<Result>(
  mode: IDBTransactionMode,
  ask: (weeks: IDBObjectStore) => Pick<IDBRequest<Result>, 'result'>,
): Promise<Result> {
  const database = await openDatabase();
  try {
    const { promise, resolve, reject } = Promise.withResolvers<Result>();
    const transaction = database.transaction(STORE, mode, { durability: 'strict' });
    const request = ask(transaction.objectStore(STORE));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error);
    return await promise;
  } finally {
    database.close();
  }
}

function openDatabase(): Promise<IDBDatabase> {
  const { promise, resolve, reject } = Promise.withResolvers<IDBDatabase>();
  const opening = indexedDB.open(DATABASE, 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
  opening.onsuccess = () => resolve(opening.result);
  opening.onerror = () => reject(opening.error);
  return promise;
}
