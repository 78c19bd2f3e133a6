import type { CloudFields } from './CloudDb';

/**
 * The tree in which the devices of a church see each other. The paths ".info/connected" and
 * ".info/serverTimeOffset" tell of the connection itself.
 */
export interface PresenceDb {
  /** Answers its own clean-up. */
  watchValue(path: string, onValue: (value: unknown) => void, onError: (error: unknown) => void): () => void;
  set(path: string, record: CloudFields): Promise<void>;
  /** Leaves the other fields of the record as they are. */
  update(path: string, fields: CloudFields): Promise<void>;
  remove(path: string): Promise<void>;
  /**
   * Replaces the record, or removes it for null, now or never. Any other write is kept while the service is out of reach, and
   * sent once it is back. For one path, wait for one before the next.
   */
  replaceNow(path: string, record: CloudFields | null): Promise<void>;
  /** Has the service remove the record once this computer's connection is gone. */
  removeOnDisconnect(path: string): Promise<void>;
  cancelOnDisconnect(path: string): Promise<void>;
}
