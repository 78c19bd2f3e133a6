/*
 * Streams documents to a listener in the way of Firestore's listen call. A request adds or removes
 * a target, which is one document or one query, and each target remembers the versions it has
 * sent. Adding a target and any later change in the store both run `#bringUpToDate`, which checks
 * the right to read, compares the store with that memory and sends the difference. A stamp with
 * the time then closes the round. A stream must be closed by its owner, as it listens to the store
 * until then.
 */
import { z } from 'zod';
import type { CloudState } from '../../state/CloudState';
import type { StoredDocument } from '../../state/DocumentStore';
import { isAllowed } from './accessRules';
import type { ChannelStream } from './channel/Channel';
import type { OpenStream } from './channel/serveChannel';
import { databaseName, documentName, nameOf, toWireDocument } from './documentNames';
import { runQuery, structuredQuery } from './queries';
import { StoreError } from './StoreError';

const watched = z.union([
  z.object({ documents: z.object({ documents: z.tuple([documentName]) }) }),
  z.object({ query: z.object({ parent: documentName, structuredQuery }) }),
]);

const listenRequest = z.union([
  z.object({
    database: databaseName,
    addTarget: z.looseObject({
      targetId: z.number(),
      resumeToken: z.string().optional(),
      readTime: z.string().optional(),
    }),
  }),
  z.object({ database: databaseName, removeTarget: z.number() }),
]);

interface Target {
  id: number;
  database: string;
  /** Reading this path is what the listener must be allowed to do. */
  readPath: string;
  find(): StoredDocument[];
  /** Which version of which document the listener has. */
  sent: Map<string, number>;
}

/** Keeps everything that one page listens to up to date. */
class ListenStream implements ChannelStream {
  readonly #targets = new Map<number, Target>();
  readonly #state: CloudState;
  readonly #uid: string | null;
  readonly #send: (message: unknown) => void;

  constructor(state: CloudState, uid: string | null, send: (message: unknown) => void) {
    this.#state = state;
    this.#uid = uid;
    this.#send = send;
    // `#onChange` is an arrow function in a field, so `on` here and `off` in `close` get the same
    // function, with `this` bound.
    state.documents.on('change', this.#onChange);
  }

  receive(message: unknown): void {
    const request = listenRequest.parse(message);

    if ('removeTarget' in request) {
      this.#targets.delete(request.removeTarget);
      this.#sendChange({ targetChangeType: 'REMOVE', targetIds: [request.removeTarget] });
      return;
    }

    const { addTarget, database } = request;
    const { targetId, resumeToken, readTime } = addTarget;
    const targetIds = [targetId];
    // Sent before the target is checked, so a refusal reaches the listener as the removal of a
    // target that was added.
    this.#sendChange({ targetChangeType: 'ADD', targetIds });

    const wanted = watched.safeParse(addTarget);
    if (!wanted.success) {
      this.#endTarget(targetId, new StoreError('INVALID_ARGUMENT', z.prettifyError(wanted.error)));
      return;
    }

    const target = this.#targetOf(targetId, database, wanted.data);
    // Stored before the first update, since that may end the target for lack of rights; the check
    // below then finds it gone, and no CURRENT follows.
    this.#targets.set(targetId, target);
    // We keep no history, so whoever comes back gets everything again in place of what was missed.
    if (resumeToken || readTime) this.#sendChange({ targetChangeType: 'RESET', targetIds });

    this.#bringUpToDate(target);
    if (!this.#targets.has(targetId)) return;
    this.#sendChange({ targetChangeType: 'CURRENT', targetIds, ...this.#stamp() });
    // This one names no target, so it speaks for the whole stream.
    this.#sendChange(this.#stamp());
  }

  close(): void {
    this.#state.documents.off('change', this.#onChange);
  }

  #targetOf(id: number, database: string, wanted: z.output<typeof watched>): Target {
    const { documents } = this.#state;
    const common = { id, database, sent: new Map() };

    if ('documents' in wanted) {
      const [path] = wanted.documents.documents;
      return {
        ...common,
        readPath: path,
        find: () => [documents.find(path)].filter((found) => found !== undefined),
      };
    }

    const { parent, structuredQuery: query } = wanted.query;
    // A made-up document of the collection serves to ask for the right: parent
    // `teams/grace-chapel` with collection `seats` gives `teams/grace-chapel/seats/any`. An empty
    // parent is dropped, so the path gets no leading slash.
    const readPath = [parent, query.from[0].collectionId, 'any'].filter(Boolean).join('/');
    return { ...common, readPath, find: () => runQuery(documents, parent, query) };
  }

  #onChange = (): void => {
    if (this.#targets.size === 0) return;

    // Ending a target deletes it from this map during the loop, which a Map's iteration allows.
    for (const target of this.#targets.values()) this.#bringUpToDate(target);
    this.#sendChange(this.#stamp());
  };

  #bringUpToDate(target: Target): void {
    const { id, database, readPath, sent } = target;
    // Asked in each round, as the answer is drawn from the documents too and a change to them can
    // take the right away.
    if (!isAllowed(this.#state.documents, this.#uid, 'read', readPath)) {
      this.#endTarget(id, new StoreError('PERMISSION_DENIED'));
      return;
    }

    const found = target.find();
    for (const document of found) {
      // A version that the listener already has is not sent again, so a change elsewhere in the
      // store sends nothing for this document.
      if (sent.get(document.path) === document.updatedAt) continue;
      sent.set(document.path, document.updatedAt);
      this.#send({ documentChange: { document: toWireDocument(database, document), targetIds: [id] } });
    }

    for (const path of sent.keys()) {
      if (found.some((document) => document.path === path)) continue;
      sent.delete(path);

      const leaving = {
        document: nameOf(database, path),
        removedTargetIds: [id],
        readTime: this.#stamp().readTime,
      };
      // A document that is still in the store has merely stopped matching the query; one that is
      // gone is reported as deleted.
      this.#send(
        this.#state.documents.find(path) ? { documentRemove: leaving } : { documentDelete: leaving },
      );
    }
  }

  #endTarget(id: number, { number: code, message }: StoreError): void {
    this.#targets.delete(id);
    this.#sendChange({ targetChangeType: 'REMOVE', targetIds: [id], cause: { code, message } });
  }

  #sendChange(targetChange: Record<string, unknown>): void {
    this.#send({ targetChange });
  }

  /** Tells the listener up to which moment it knows everything. */
  #stamp() {
    // The token is just this time in base64. When a listener brings one back, `receive` looks only
    // at whether it is there.
    const readTime = new Date(this.#state.documents.time).toISOString();
    return { readTime, resumeToken: Buffer.from(readTime).toString('base64') };
  }
}

export const openListenStream: OpenStream = (state, uid, send) => new ListenStream(state, uid, send);
