import type { CloudDb } from './CloudDb';
import type { PresenceDb } from './PresenceDb';

async function refuse(): Promise<never> {
  throw Object.assign(new Error('This service is not set up'), { code: 'failed-precondition' });
}

const stayQuiet = () => () => {};

/** In place of a service that has no setting: its listeners hear nothing, and all else is refused. */
export const ABSENT_DB: CloudDb = {
  readDocument: refuse,
  readCollection: refuse,
  watchDocument: stayQuiet,
  watchCollection: stayQuiet,
  setDocument: refuse,
  mergeIntoDocument: refuse,
  deleteDocuments: refuse,
};

export const ABSENT_PRESENCE: PresenceDb = {
  watchValue: stayQuiet,
  set: refuse,
  update: refuse,
  remove: refuse,
  replaceNow: refuse,
  removeOnDisconnect: refuse,
  cancelOnDisconnect: refuse,
};
