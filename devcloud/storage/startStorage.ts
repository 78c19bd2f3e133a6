import { pipeline, Readable } from 'node:stream';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { ObjectStorage, sizeOf } from './ObjectStorage';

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
    return {
      headers: { 'Content-Length': String(sizeOf(object)), 'Content-Type': 'application/octet-stream' },
      // A caller that hangs up halfway is no fault of ours.
      write: (response) => pipeline(Readable.from(object), response, () => {}),
    };
  });

  return storage;
}
