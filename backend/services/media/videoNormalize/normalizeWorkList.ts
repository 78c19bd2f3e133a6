import { join } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import { isNeutralAdjust, normalizeAdjustValues } from '@shared/media/adjust/adjustValues';
import { isSettledNormalizeState, type MediaItemManifest, readDerivedFrom } from '@shared/media/manifest';
import type { NormalizeKind, NormalizeWorkItem } from '@shared/media/video/normalizeJob';
import { readVideoAlpha } from '@shared/media/videoAlphaFlag';
import { readManifest } from '../item/mediaPackage';
import type { MediaIndexRow } from '../mediaIndex/indexRecords';
import type { MediaLibrary } from '../mediaLibrary';

const log = createLogger('VideoNormalize');

interface Candidate {
  row: MediaIndexRow;
  manifest: MediaItemManifest | null;
}

function ordinaryNeedOf({ normalizeState, proxyRelPath }: MediaIndexRow): NormalizeKind | null {
  if (!isSettledNormalizeState(normalizeState)) return 'master';

  return normalizeState === 'failed' || proxyRelPath ? null : 'proxy720';
}

function decideOrdinaryWork({ row, manifest }: Candidate, needs: NormalizeKind): NormalizeWorkItem | null {
  if (needs === 'proxy720' && readVideoAlpha(manifest?.video)) return null;

  return {
    mediaId: row.id,
    relPath: row.relPath,
    needs,
    fpsChoice: manifest?.video?.normalize.fpsChoice ?? null,
  };
}

/** An edit is rendered from its original, small first, so that previews show it soon. */
function decideDerivedNormalizeWork(copy: Candidate, source: Candidate): NormalizeWorkItem | null {
  const adjust = normalizeAdjustValues(readDerivedFrom(copy.manifest)?.adjust);

  // Until the original is settled, its own encode may replace the file that would be read.
  if (isNeutralAdjust(adjust) || !isSettledNormalizeState(source.row.normalizeState)) return null;

  // Without it, the operator's frame-rate answer is not known.
  if (!source.manifest) return null;

  const isTransparent = readVideoAlpha(copy.manifest?.video) || readVideoAlpha(source.manifest.video);

  return {
    mediaId: copy.row.id,
    relPath: source.row.relPath,
    needs: isTransparent || copy.row.proxyRelPath ? 'master' : 'proxy720',
    fpsChoice: source.manifest.video?.normalize.fpsChoice ?? null,
    derived: { sourceMediaId: source.row.id, adjust },
  };
}

/**
 * What the library owes: the edits that someone waits for, then the videos of the service, which no other computer gets
 * before, and then the rest, oldest first.
 */
export async function listNormalizeWork(
  { root, index }: MediaLibrary,
  readServiceIds: () => readonly string[],
): Promise<NormalizeWorkItem[]> {
  const rows = index?.listNormalizeCandidates() ?? [];
  const edits: (NormalizeWorkItem | null)[] = [];
  const others: (NormalizeWorkItem | null)[] = [];
  let unreadable = 0;

  async function candidateOf(row: MediaIndexRow): Promise<Candidate> {
    const manifest = await readManifest(join(root, row.id)).catch(() => null);
    if (!manifest) unreadable += 1;

    return { row, manifest };
  }

  for (const row of rows) {
    const needs = ordinaryNeedOf(row);

    if (needs === 'master' && row.derivedFrom) {
      const source = rows.find(({ id }) => id === row.derivedFrom?.mediaId);
      if (source) edits.push(decideDerivedNormalizeWork(await candidateOf(row), await candidateOf(source)));
    } else if (needs) {
      others.push(decideOrdinaryWork(await candidateOf(row), needs));
    }
  }

  if (unreadable > 0) log.debug('Normalize candidates without a readable manifest', { count: unreadable });

  // Asked for only where it matters, since the list is read all the time.
  const serviceIds = others.length > 1 ? readServiceIds() : [];
  const isOfService = (work: NormalizeWorkItem | null) => Number(serviceIds.includes(work?.mediaId ?? ''));
  others.sort((a, b) => isOfService(b) - isOfService(a));
  return [...edits, ...others].filter((work) => work !== null);
}
