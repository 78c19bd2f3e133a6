import { createHash, createHmac, randomBytes } from 'node:crypto';
import { Refusal } from '../frame/answers';

export interface SentPart {
  partNumber: number;
  etag: string;
}

/** The pieces in which an object was sent, in their order. */
export type StoredObject = readonly Uint8Array[];

type Method = 'GET' | 'PUT';

/** Files, which whoever holds a signed address may fetch or send. An object can be sent whole or in parts. */
export class ObjectStorage {
  /** How long an address stays valid. */
  addressLifeMs = 15 * 60_000;
  readonly #objects = new Map<string, StoredObject>();
  readonly #parts = new Map<string, Map<number, Uint8Array>>();
  readonly #secret = randomBytes(32);
  readonly #now: () => number;

  constructor(now: () => number) {
    this.#now = now;
  }

  /** An address for one thing only. `origin` is that over which the caller came. Without a part it is for all of the object. */
  sign(origin: string, method: Method, key: string, partNumber = 0): string {
    const terms = { part: String(partNumber), expires: String(this.#now() + this.addressLifeMs) };
    const query = new URLSearchParams({ ...terms, signature: this.#signature(method, key, terms) });
    return `${origin}/storage/${key}?${query}`;
  }

  /** Answers the number of the part that the address is for. */
  refuseUnsigned(method: Method, key: string, { searchParams }: URL): number {
    const terms = { part: searchParams.get('part') ?? '', expires: searchParams.get('expires') ?? '' };
    const isSigned = searchParams.get('signature') === this.#signature(method, key, terms);
    if (!isSigned || Number(terms.expires) < this.#now()) throw new Refusal(403, 'ACCESS_DENIED');
    return Number(terms.part);
  }

  /** Answers the ETag, by which the sender later names the part. */
  receive(key: string, partNumber: number, bytes: Uint8Array): string {
    if (partNumber === 0) this.keep(key, [bytes]);
    else this.#parts.set(key, (this.#parts.get(key) ?? new Map()).set(partNumber, bytes));
    return etagOf(bytes);
  }

  /** Makes one object of the parts that were sent. */
  join(key: string, sent: readonly SentPart[]): void {
    const parts = this.#parts.get(key);
    const pieces = sent.map(({ partNumber, etag }, index) => {
      const bytes = parts?.get(partNumber);
      if (!bytes || etagOf(bytes) !== etag || partNumber !== index + 1)
        throw new Refusal(400, 'INVALID_PART');
      return bytes;
    });
    this.keep(key, pieces);
    this.#parts.delete(key);
  }

  keep(key: string, object: StoredObject): void {
    this.#objects.set(key, object);
  }

  find(key: string): StoredObject {
    const object = this.#objects.get(key);
    if (!object) throw new Refusal(404, 'NO_SUCH_OBJECT');
    return object;
  }

  delete(key: string): void {
    this.#objects.delete(key);
    this.#parts.delete(key);
  }

  #signature(method: Method, key: string, { part, expires }: { part: string; expires: string }): string {
    return createHmac('sha256', this.#secret).update([method, key, part, expires].join('\n')).digest('hex');
  }
}

export function sizeOf(object: StoredObject): number {
  return object.reduce((size, piece) => size + piece.length, 0);
}

export function sha256Of(object: StoredObject): string {
  const hash = createHash('sha256');
  for (const piece of object) hash.update(piece);
  return hash.digest('hex');
}

function etagOf(bytes: Uint8Array): string {
  return createHash('md5').update(bytes).digest('hex');
}
