import { hash } from 'node:crypto';
import { fetchFromNetwork } from '@backend/services/cloud/apiClient';
import type { StoredPreset } from '@shared/bridge/preset';
import { errorName } from '@shared/utils/errorName';
import { isRecord } from '@shared/utils/isRecord';
import { withTimeout } from '@shared/utils/withTimeout';
import { log, warnOfStore } from './storeLog';

const BODY_TIMEOUT_MS = 60_000;
const THUMBNAIL_TIMEOUT_MS = 30_000;

type Received = { bytes: Buffer } | { bytes: null; status?: number };

/** The time limit is for all of the answer. */
async function receive(url: string, limitMs: number): Promise<Received> {
  const control = new AbortController();

  async function exchange(): Promise<Received> {
    const response = await fetchFromNetwork(url, { signal: control.signal });
    if (!response.ok) return { bytes: null, status: response.status };
    return { bytes: Buffer.from(await response.arrayBuffer()) };
  }

  try {
    return await withTimeout(exchange(), limitMs);
  } catch (error) {
    log.debug('Store download did not complete', { error: errorName(error) });
    return { bytes: null };
  } finally {
    control.abort();
  }
}

/** A design has nodes, or layouts that have some. Anything else would install as a blank card. */
function isPreset(document: unknown): document is StoredPreset {
  if (!isRecord(document)) return false;

  const layouts = isRecord(document.layouts) ? Object.values(document.layouts) : [];
  const pages = [document.nodes, ...layouts.map((layout) => isRecord(layout) && layout.mainNodes)];
  return pages.some((nodes) => Array.isArray(nodes) && nodes.some(isRecord));
}

function readPreset(bytes: Buffer): StoredPreset | null {
  try {
    const document: unknown = JSON.parse(bytes.toString());
    return isPreset(document) ? document : null;
  } catch {
    return null;
  }
}

/** Answers a design only when its bytes, as they came, are the ones that the store has announced. */
export async function downloadPresetBody(
  url: string,
  expectedSha256: string,
): Promise<{ ok: true; preset: StoredPreset } | { ok: false; failure: 'download' | 'integrity' }> {
  const received = await receive(url, BODY_TIMEOUT_MS);
  if (!received.bytes) {
    warnOfStore('Store preset download failed', '', { status: received.status });
    return { ok: false, failure: 'download' };
  }

  const { bytes } = received;
  const preset = hash('sha256', bytes) === expectedSha256 ? readPreset(bytes) : null;
  if (preset) return { ok: true, preset };

  warnOfStore('Store preset is not the one announced, or no preset', '', { bytes: bytes.length });
  return { ok: false, failure: 'integrity' };
}

/** Null when it cannot be had: a design is as good without it. */
export async function fetchStoreThumbnail(url: string): Promise<Buffer | null> {
  return (await receive(url, THUMBNAIL_TIMEOUT_MS)).bytes;
}
