import { existsSync, realpathSync } from 'node:fs';
import { resolve } from 'node:path';
import { type Computer, expandPath, forPlatform } from './computer';
import { type CrawlLimits, crawlForLibrary } from './crawl';
import { ICLOUD_DRIVE, type LibrarySpec, librarySpecs, PUBLIC_DOCUMENTS } from './librarySpecs';
import { readAllRecordedPaths } from './recordedPaths';

const EXACT_LIMITS = { maxDepth: 0, maxDirs: 1, deadline: Number.POSITIVE_INFINITY };
const DESCENT_LIMITS = { maxDepth: 4, maxDirs: 3000 };
const DESCENT_BUDGET_MS = 1500;
const DEEP_CRAWL_LIMITS = { maxDepth: 6, maxDirs: 20_000 };
const DEEP_CRAWL_BUDGET_MS = 4000;

export interface DiscoveredLibrary {
  spec: LibrarySpec;
  libraryPath?: string;
  appInstalled: boolean;
}

/** The quick search for every source. A folder that two sources lead to goes to the first, or its songs would come twice. */
export async function discoverLibraries(computer: Computer): Promise<DiscoveredLibrary[]> {
  const libraries = await Promise.all(
    librarySpecs(computer).map(async (spec) => ({
      spec,
      libraryPath: await resolveLibraryPath(computer, spec),
      appInstalled: spec.installMarkers?.some((marker) => existsSync(marker)) ?? false,
    })),
  );

  const keys = libraries.map(({ libraryPath }) => libraryPath && canonicalize(computer, libraryPath));
  return libraries.filter((_, index) => !keys[index] || keys.indexOf(keys[index]) === index);
}

/**
 * One source's library folder. `deep` adds a search of the whole computer, which takes seconds and makes
 * macOS ask for permission, so it is only for a source that the operator chose.
 */
export async function resolveLibraryPath(
  computer: Computer,
  spec: LibrarySpec,
  { deep = false } = {},
): Promise<string | undefined> {
  const generalPurpose = generalPurposeFolders(computer);
  const holdsSongs =
    spec.isLibraryDir ?? ((files: string[]) => files.some((name) => spec.libraryFilePattern.test(name)));
  const isLibrary = (dir: string, files: string[]) =>
    holdsSongs(files) && !generalPurpose.has(canonicalize(computer, dir));

  const firstOf = async (searches: string[][], limits: CrawlLimits, rankBy?: RegExp) => {
    for (const roots of searches) {
      const found = await crawlForLibrary(roots, isLibrary, limits, rankBy);
      if (found) return spec.normalizePath?.(found) ?? found;
    }
    return undefined;
  };

  // The program's settings come first: a default folder may still hold an abandoned library.
  const starts = [
    ...(await readAllRecordedPaths(computer, spec.recordedProbes ?? [])),
    ...(spec.candidatePaths ?? []),
  ].map((start) => [start]);
  const near =
    (await firstOf(starts, EXACT_LIMITS)) ??
    (await firstOf(starts, { ...DESCENT_LIMITS, deadline: Date.now() + DESCENT_BUDGET_MS }));
  if (near || !deep) return near;

  // Ranked, because a few loose song files near the top are more common than a real library further down.
  const limits = { ...DEEP_CRAWL_LIMITS, deadline: Date.now() + DEEP_CRAWL_BUDGET_MS };
  return firstOf([spec.crawlRoots ?? [], computerWideRoots(computer)], limits, spec.libraryFilePattern);
}

function computerWideRoots(computer: Computer): string[] {
  const personal = ['~/Documents', '~/Desktop', '~/Downloads', '~'];

  return forPlatform(computer, {
    mac: [
      '~/Library/Application Support',
      '~/Library/Containers',
      ICLOUD_DRIVE,
      '/Users/Shared',
      ...personal,
      '/Volumes',
    ],
    windows: [
      '~/AppData/Roaming',
      '~/AppData/Local',
      PUBLIC_DOCUMENTS,
      'C:/ProgramData',
      ...personal,
      '~/OneDrive',
      '~/Dropbox',
    ],
    other: ['~/.local/share', '~/.config', ...personal],
  });
}

/** Loose files gather in these, so none is ever taken for a library, though a folder inside one may be. */
function generalPurposeFolders(computer: Computer): Set<string> {
  const iCloudCopies = ['Documents', 'Desktop'].map((name) =>
    expandPath(computer, `${ICLOUD_DRIVE}/${name}`),
  );
  return new Set([...computerWideRoots(computer), ...iCloudCopies].map((dir) => canonicalize(computer, dir)));
}

function canonicalize({ platform }: Computer, path: string): string {
  let real: string;
  try {
    real = realpathSync(path);
  } catch {
    real = resolve(path);
  }
  return platform === 'linux' ? real : real.toLowerCase();
}
