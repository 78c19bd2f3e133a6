import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { pathExists } from '@backend/utils/files/pathExists';
import { removeQuietly } from '@backend/utils/files/removeQuietly';
import { removeWithRetry, renameWithRetry } from '@backend/utils/files/renameWithRetry';
import { CURRENT_PROXY_FILENAME } from '@shared/media/libraryLayout';
import { freshNormalizeBlock, type MediaItemManifest, readDerivedFrom } from '@shared/media/manifest';
import { isWebmBytes, SNIFF_BYTES } from '@shared/media/mediaByteSniff';
import type { NormalizeResult } from '@shared/media/video/normalizeJob';
import { evaluateVerification } from '@shared/media/video/normalizeVerification';
import { readVideoAlpha } from '@shared/media/videoAlphaFlag';
import { linkOrCopy } from '../item/linkOrCopy';
import { patchManifest, readManifest, setPart } from '../item/mediaPackage';
import type { SinkJob } from './NormalizeSink';

const PREVIOUS_MASTER_FILENAME = '.previous-master';

interface Installed {
  manifest: MediaItemManifest;
  /** For the caller to delete once nothing points at them any more. */
  supersededPaths: string[];
}

/** Refuses an output that is not what was asked for. A sound one is written through to the disk. Gives its size. */
async function acceptOutput(job: SinkJob, result: NormalizeResult): Promise<number> {
  await using file = await open(job.tempPath, 'r+');
  const { size } = await file.stat();

  const verdict = evaluateVerification({
    ...result,
    outputBytes: size,
    outputDurationMs: result.info.durationMs,
  });
  if (!verdict.ok) throw new Error(verdict.reason);

  const { buffer: head } = await file.read(new Uint8Array(SNIFF_BYTES), 0, SNIFF_BYTES, 0);
  if (result.container !== job.container || isWebmBytes(head) !== (job.container === 'webm'))
    throw new Error('commit-refused');

  await file.sync();
  return size;
}

export async function installProxy(job: SinkJob, result: NormalizeResult): Promise<Installed> {
  const bytes = await acceptOutput(job, result);

  await renameWithRetry(job.tempPath, join(job.itemDir, CURRENT_PROXY_FILENAME));
  const manifest = await setPart(job.itemDir, 'proxy720', {
    file: CURRENT_PROXY_FILENAME,
    bytes,
    sha256: null,
  });

  return { manifest, supersededPaths: [] };
}

function recordMaster(job: SinkJob, result: NormalizeResult, file: string, bytes: number) {
  return patchManifest(job.itemDir, (manifest) => {
    const normalize = manifest.video?.normalize ?? freshNormalizeBlock('pending');

    // An edited copy's proxy was rendered from the same original with the same edit, so it still holds.
    const proxy720 = readDerivedFrom(manifest) && manifest.parts.proxy720;

    return {
      parts: { ...manifest.parts, master: { file, bytes, sha256: null }, proxy720 },
      video: {
        ...result.info,
        normalize: { ...normalize, state: 'done', encoder: result.encoder, failReason: null },
      },
    };
  });
}

/**
 * The one place where a master is replaced. The old one is kept until the manifest describes the new one, and
 * a failure puts it back. After a crash in between, the item is still pending and its job is done again.
 */
export async function installMaster(job: SinkJob, result: NormalizeResult): Promise<Installed> {
  const bytes = await acceptOutput(job, result);
  const { video, parts } = await readManifest(job.itemDir);

  if (readVideoAlpha(video) && !readVideoAlpha(result.info)) throw new Error('alpha-lost');
  if (video?.audioCodec && !result.info.audioCodec) throw new Error('audio-lost');

  const file = `original.${job.container}`;
  const masterPath = join(job.itemDir, file);
  const keptPath = join(job.itemDir, PREVIOUS_MASTER_FILENAME);
  const overwrites = await pathExists(masterPath);

  try {
    if (overwrites) await linkOrCopy(masterPath, keptPath);
    await renameWithRetry(job.tempPath, masterPath);
  } catch (error) {
    await removeQuietly(keptPath);
    throw error;
  }

  const manifest = await recordMaster(job, result, file, bytes).catch(async (error: unknown) => {
    await (overwrites ? renameWithRetry(keptPath, masterPath) : removeWithRetry(masterPath));
    throw error;
  });

  const previousPath = join(job.itemDir, parts.master.file);
  return { manifest, supersededPaths: [keptPath, previousPath].filter((path) => path !== masterPath) };
}
