import { EventEmitter } from 'node:events';

/** A whole number is an integer on the wire, any other number a double, and a `Date` a time stamp. */
export type DocumentValue =
  null | boolean | number | string | Date | DocumentValue[] | { [field: string]: DocumentValue };

export type DocumentFields = Record<string, DocumentValue>;

export interface StoredDocument {
  /** `teams/grace/seats/hall` */
  readonly path: string;
  readonly fields: DocumentFields;
  readonly createdAt: number;
  /** No two writes share one. */
  readonly updatedAt: number;
}

interface DocumentStoreEvents {
  /** The paths of all documents that one commit wrote or deleted. */
  change: [paths: string[]];
}

/** The church's documents. Whoever writes one, its listeners hear of it. */
export class DocumentStore extends EventEmitter<DocumentStoreEvents> {
  readonly #documents = new Map<string, StoredDocument>();
  readonly #now: () => number;
  #lastTime = 0;

  constructor(now: () => number) {
    super();
    this.#now = now;
  }

  /** Now, and never before the latest commit. */
  get time(): number {
    return Math.max(this.#now(), this.#lastTime);
  }

  find(path: string): StoredDocument | undefined {
    return this.#documents.get(path);
  }

  /** A document's fields, or none where there is no document. */
  read(path: string): DocumentFields {
    return this.find(path)?.fields ?? {};
  }

  /** The documents directly in this collection, without those below them. */
  list(collection: string): StoredDocument[] {
    const prefix = `${collection}/`;
    return [...this.#documents.values()].filter(
      ({ path }) => path.startsWith(prefix) && !path.includes('/', prefix.length),
    );
  }

  /** Replaces or, with null, deletes each document, all at one time. Answers that time. */
  commit(changes: Record<string, DocumentFields | null>): number {
    const time = Math.max(this.#now(), this.#lastTime + 1);
    this.#lastTime = time;

    for (const [path, fields] of Object.entries(changes)) {
      if (fields) {
        const createdAt = this.find(path)?.createdAt ?? time;
        this.#documents.set(path, { path, fields: structuredClone(fields), createdAt, updatedAt: time });
      } else {
        this.#documents.delete(path);
      }
    }
    this.emit('change', Object.keys(changes));
    return time;
  }

  /** Changes these fields and leaves the others, making the document where there is none. */
  update(path: string, fields: DocumentFields): void {
    this.commit({ [path]: { ...this.read(path), ...fields } });
  }
}
