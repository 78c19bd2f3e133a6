/** What a document or record holds. In a written one, a field can be `SERVER_TIME`. */
export type CloudFields = Record<string, unknown>;

/** A document as it was at one moment. Its time stamps are `Date`s. */
export interface CloudDocument {
  readonly id: string;
  /** Null when there is no such document. */
  readonly data: CloudFields | null;
  /** Known from this computer alone: the service has not confirmed it yet. */
  readonly fromCache: boolean;
}

export interface CloudCollection {
  path: string;
  /** Documents without this field are left out. */
  orderBy?: string;
  /** The least value of `orderBy`. */
  from?: string | number;
}

interface CloudListener<Payload> {
  onPayload(payload: Payload): void;
  /** The listener has ended. */
  onError(error: unknown): void;
}

interface DocumentListener extends CloudListener<CloudDocument> {
  /** Reports also when only `fromCache` has changed. */
  withCacheChanges?: boolean;
}

/**
 * The store of the church's documents. Paths are like "teams/t1/seats/s1". A failed call rejects with the
 * service's `code`, such as "permission-denied".
 */
export interface CloudDb {
  /** Reads from the service, never from this computer's copy. */
  readDocument(path: string): Promise<CloudDocument>;
  readCollection(collection: CloudCollection): Promise<CloudDocument[]>;
  /** Answers its own clean-up, as does the next. */
  watchDocument(path: string, listener: DocumentListener): () => void;
  /** Reports only what the service has confirmed: this computer's copy may lack documents, or have some that are gone. */
  watchCollection(collection: CloudCollection, listener: CloudListener<CloudDocument[]>): () => void;
  /** Replaces the document, now or never: later, what it tells may be somebody else's to say. */
  setDocument(path: string, data: CloudFields): Promise<void>;
  /** Deletes all or none, now or never. */
  deleteDocuments(paths: string[]): Promise<void>;
  /**
   * Leaves the other fields of the document as they are. While the service is out of reach the change is kept, also by a
   * restart, and settles only afterwards.
   */
  mergeIntoDocument(path: string, data: CloudFields): Promise<void>;
}
