/*
 * Takes files in by PUT and gives them out by GET, and returns the store so that others can sign
 * addresses to it. Both routes check the signature before they touch an object.
 */
import { pipeline, Readable } from 'node:stream';
import { Refusal } from '../frame/answers';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { ObjectStorage, type StoredObject, sizeOf } from './ObjectStorage';

/** Where the files of all services lie. Other services hand out the addresses. */
export function startStorage(cloud: ServiceFrame): ObjectStorage {
  const storage = new ObjectStorage(cloud.state.now);

  cloud.route('PUT /storage/{key+}', (request) => {
    const key = request.param('key');
    const partNumber = storage.refuseUnsigned('PUT', key, request.url);
    return { status: 200, headers: { ETag: `"${storage.receive(key, partNumber, request.bytes)}"` } };
  });

  cloud.route('GET /storage/{key+}', (request) => {
    const key = request.param('key');
    storage.refuseUnsigned('GET', key, request.url);

    const object = storage.find(key);
    const size = sizeOf(object);
    // Only an open-ended range counts: `bytes=100-` of 500 bytes answers `bytes 100-499/500`. Any
    // other form gets the whole object.
    const start = Number(/^bytes=(\d+)-$/.exec(request.headers.range ?? '')?.[1] ?? 0);
    // A start of 0 passes, so that an empty object can be fetched.
    if (start > 0 && start >= size) throw new Refusal(416, 'INVALID_RANGE');

    return {
      status: start > 0 ? 206 : 200,
      headers: {
        'Content-Length': String(size - start),
        'Content-Type': 'application/octet-stream',
        ...(start > 0 && { 'Content-Range': `bytes ${start}-${size - 1}/${size}` }),
      },
      // A caller that hangs up halfway is no fault of ours.
      write: (response) => pipeline(Readable.from(skipBytes(object, start)), response, () => {}),
    };
  });

  return storage;
}

function* skipBytes(object: StoredObject, count: number): Generator<Uint8Array> {
  let left = count;
  for (const piece of object) {
    // Skipping 6 bytes of two pieces of 4 passes over the first, leaves 2, and yields the second
    // from its third byte.
    if (left < piece.length) yield piece.subarray(left);
    left = Math.max(0, left - piece.length);
  }
}
