/*
 * Offers the song splitting over HTTP, with a health check that answers without asking who calls,
 * while the split asks for the caller's account first.
 */
import { splitRequestSchema } from '@cloud/songSplitter';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { splitSong } from './splitSong';

export function startSongSplitter(cloud: ServiceFrame): void {
  // By this a program wakes the whole smart-features service.
  cloud.route('GET /health', () => ({ json: { ok: true } }));

  cloud.route('POST /split-from-features', (request) => {
    request.account();
    return { json: { slides: splitSong(request.read(splitRequestSchema).features) } };
  });
}
