/*
 * Keeps one seat's timelines in memory and settles which write is accepted. A push has its body
 * checked, is held against the stored revision, and then replaces the whole entry. Each timeline
 * has its own revision, while the seat's revision counts new content, deletions and changes of the
 * current timeline across all of them; etag and manifest pass it on.
 */
import { randomUUID } from 'node:crypto';
import { TIMELINE_MAX_BODY_BYTES, TIMELINE_SCHEMA_VERSION } from '@cloud/sync/limits';
import type {
  AcceptedTimelinePush,
  PulledTimeline,
  SeatManifest,
  TimelineEntry,
  TimelinePushRequest,
} from '@cloud/sync/timeline';
import { Refusal } from '../frame/answers';
import { isHashOf } from './SyncRules';

/** The services of one seat. */
export class SeatTimelines {
  readonly #entries = new Map<string, PulledTimeline>();
  /**
   * By pushId. Only accepted pushes get in: a refusal throws before anything is stored, so the
   * same pushId can be tried again after a conflict.
   */
  readonly #answers = new Map<string, AcceptedTimelinePush>();
  readonly #now: () => number;
  #currentId: string | null = null;
  #seatRevision = 0;

  constructor(now: () => number) {
    this.#now = now;
  }

  get etag(): string {
    return `"${this.#seatRevision}"`;
  }

  get current(): PulledTimeline | null {
    return this.#currentId ? this.find(this.#currentId) : null;
  }

  manifest(): SeatManifest {
    const { timelineId = null, revision = null, contentHash = null } = this.current ?? {};
    return {
      current: { timelineId, revision, contentHash },
      seatRevision: this.#seatRevision,
      timelines: [...this.#entries.values()].map(
        ({ body: _body, checklist: _checklist, ...entry }): TimelineEntry => entry,
      ),
    };
  }

  find(timelineId: string): PulledTimeline {
    const entry = this.#entries.get(timelineId);
    if (!entry || entry.deletedAt) throw new Refusal(404, 'TIMELINE_NOT_FOUND');
    return entry;
  }

  push(request: TimelinePushRequest): AcceptedTimelinePush {
    // A repeat is answered like the first time, whatever has been written since.
    const earlier = this.#answers.get(request.pushId);
    if (earlier) return earlier;

    const answer = this.#write(request);
    this.#answers.set(request.pushId, answer);
    return answer;
  }

  /** As the church's web site does. */
  delete(timelineId: string): void {
    // The entry stays, marked with the time, so the manifest still lists it as deleted. From now
    // on find refuses it, for pushes too.
    this.#entries.set(timelineId, { ...this.find(timelineId), deletedAt: this.#time() });
    // Otherwise current would ask find for a deleted timeline, and manifest would throw.
    if (this.#currentId === timelineId) this.#currentId = null;
    this.#seatRevision += 1;
  }

  #write(request: TimelinePushRequest): AcceptedTimelinePush {
    const { timelineId, baseRevision, contentHash, body, checklist, makeCurrent } = request;
    refuseBadBody(request);

    const existing = timelineId ? this.find(timelineId) : null;
    const isSame = existing?.contentHash === contentHash;
    // Content that is already stored is accepted whatever baseRevision says, so only different
    // content can conflict.
    if (existing && !isSame && existing.revision !== baseRevision) {
      throw new Refusal(409, 'REVISION_CONFLICT', {
        current: {
          timelineId: existing.timelineId,
          revision: existing.revision,
          contentHash: existing.contentHash,
        },
        seatRevision: this.#seatRevision,
      });
    }

    const id = existing?.timelineId ?? randomUUID();
    // With revision 3 stored and sent as baseRevision, new content makes 4 and adds one to the
    // seat's revision. The same content stays at 3, and the seat's number moves only if the push
    // makes another timeline current.
    const revision = (existing?.revision ?? 0) + (isSame ? 0 : 1);
    if (!isSame || (makeCurrent && this.#currentId !== id)) this.#seatRevision += 1;
    if (makeCurrent) this.#currentId = id;

    this.#entries.set(id, {
      timelineId: id,
      schemaVersion: TIMELINE_SCHEMA_VERSION,
      revision,
      contentHash,
      serviceDate: request.serviceDate,
      title: request.title,
      itemCount: request.itemCount,
      slideCount: request.slideCount,
      byteSize: Buffer.byteLength(body),
      hasOmittedScripture: request.hasOmittedScripture,
      createdAt: existing?.createdAt ?? this.#time(),
      updatedAt: this.#time(),
      deletedAt: null,
      body,
      checklist: checklist ?? existing?.checklist,
    });
    return { timelineId: id, revision, contentHash, seatRevision: this.#seatRevision, noop: isSame };
  }

  #time(): string {
    return new Date(this.#now()).toISOString();
  }
}

/**
 * Size comes first, so a body over the limit is neither hashed nor parsed here. The hash is
 * checked against the text as it was sent, before any parsing.
 */
function refuseBadBody({ body, contentHash }: TimelinePushRequest): void {
  if (Buffer.byteLength(body) > TIMELINE_MAX_BODY_BYTES) throw new Refusal(413, 'TIMELINE_TOO_LARGE');
  if (!isHashOf(contentHash, body)) throw new Refusal(422, 'CONTENT_HASH_MISMATCH');

  const content: { schemaVersion?: unknown; timelineOrder?: unknown } = JSON.parse(body);
  if (content.schemaVersion === undefined || !Array.isArray(content.timelineOrder)) {
    throw new Refusal(422, 'BODY_INVALID');
  }
}
