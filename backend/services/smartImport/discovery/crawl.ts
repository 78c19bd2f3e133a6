import { join } from 'node:path';
import { listFolder } from '../sourceFiles';

export interface CrawlLimits {
  /** Levels below the roots; 0 reads the roots alone. */
  maxDepth: number;
  /** No folder is listed after this time. */
  deadline: number;
  maxDirs: number;
}

// Trees that are large and never hold a song library.
const SKIP_DIR_NAMES = new Set(
  `node_modules,node_modules.bin,venv,__pycache__,Library,System,Applications,private,bin,sbin,usr,opt,dev,proc,Windows,
  Program Files,Program Files (x86),ProgramData,AppData,$Recycle.Bin,Photos Library,Music,Movies,Pictures,Trash,Caches,
  Cache,tmp,temp`.split(/,\s*/),
);
const SKIP_DIR_EXTENSIONS =
  /\.(app|framework|bundle|photos?library|fcpbundle|imovielibrary|theater|lrdata|lrcat|sparsebundle|aplibrary|tvlibrary)$/i;

function shouldSkipDir(name: string): boolean {
  return name.startsWith('.') || SKIP_DIR_NAMES.has(name) || SKIP_DIR_EXTENSIONS.test(name);
}

/** Each folder with the names of its files, breadth first. Links are never followed; the roots are never skipped. */
export async function* walkBounded(roots: readonly string[], { maxDepth, deadline, maxDirs }: CrawlLimits) {
  // The map is the queue as well as the record of what was seen.
  const depths = new Map(roots.map((root) => [root, 0]));
  let listed = 0;

  for (const [dir, depth] of depths) {
    if (Date.now() > deadline || listed++ >= maxDirs) return;

    const entries = await listFolder(dir);
    yield { dir, files: entries.filter((entry) => entry.isFile()).map(({ name }) => name) };
    if (depth === maxDepth) continue;

    for (const entry of entries) {
      const child = join(dir, entry.name);
      if (entry.isDirectory() && !shouldSkipDir(entry.name) && !depths.has(child))
        depths.set(child, depth + 1);
    }
  }
}

/** The first folder that `isLibrary` accepts or, with `rankBy`, the one with the most files of that name. */
export async function crawlForLibrary(
  roots: readonly string[],
  isLibrary: (dir: string, files: string[]) => boolean,
  limits: CrawlLimits,
  rankBy?: RegExp,
): Promise<string | undefined> {
  let best: { dir: string; count: number } | undefined;

  for await (const { dir, files } of walkBounded(roots, limits)) {
    if (!isLibrary(dir, files)) continue;
    if (!rankBy) return dir;

    const count = files.filter((name) => rankBy.test(name)).length;
    if (!best || count > best.count) best = { dir, count };
  }
  return best?.dir;
}
