import { createLogger } from '@backend/utils/logger';
import type { LibraryManifestItem, LibraryManifestPage } from '@cloud/sync/library';
import type { EngineContext } from '../engine/EngineContext';

const logger = createLogger('librarySyncPull');

/** What changed in the team's library since a revision, or all of it since 0. */
export interface ManifestSnapshot {
  items: LibraryManifestItem[];
  teamLibraryRevision: number;
  /** Deletes older than the revision asked for are forgotten, so only the whole list can tell. */
  fullResyncRequired: boolean;
  etag: string | null;
  /** Missing from a server without labels or folders. */
  labelsRevision?: number;
  foldersRevision?: number;
}

/** Null when a page could not be fetched: half a manifest is none. */
export async function fetchManifest(
  { transport, teamId }: EngineContext,
  since: number,
  etag?: string | null,
): Promise<ManifestSnapshot | 'unchanged' | null> {
  const pages: LibraryManifestPage[] = [];
  let firstEtag: string | null = null;
  let cursor: string | undefined;

  do {
    const isFirst = pages.length === 0;
    const answer = await transport.fetchLibraryManifest({
      teamId,
      since,
      cursor,
      etag: (isFirst && etag) || undefined,
    });
    if (!answer.ok) return null;
    if (answer.notModified) return 'unchanged';

    if (isFirst) firstEtag = answer.etag;
    pages.push(answer.manifest);
    cursor = answer.manifest.nextCursor || undefined;
  } while (cursor);

  const items = pages.flatMap((page) => page.items);
  logger.debug('Manifest fetched', { pages: pages.length, items: items.length });

  const { teamLibraryRevision = since, labelsRevision, foldersRevision } = pages.at(-1) ?? {};
  return {
    items,
    teamLibraryRevision,
    fullResyncRequired: pages.some((page) => page.fullResyncRequired),
    etag: firstEtag,
    labelsRevision,
    foldersRevision,
  };
}

/** The whole library, as a fresh answer. */
export async function fetchWholeManifest(ctx: EngineContext): Promise<ManifestSnapshot | null> {
  const manifest = await fetchManifest(ctx, 0);
  return manifest === 'unchanged' ? null : manifest;
}
