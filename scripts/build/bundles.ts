import { readdirSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { OLDEST_CHROMIUM } from '@shell/chromium/browser/oldestChromium';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { build, type InlineConfig } from 'vite';
import { bundledFonts } from './bundledFonts';
import { precomputedDictionary } from './precomputedDictionary';
import { ALIASES, DIST, MANIFEST, ROOT } from './project';
import { withoutSchemas } from './withoutSchemas';

const FRONTEND = join(ROOT, 'frontend');
const PAGE_TARGET = `chrome${OLDEST_CHROMIUM}`;

const COMMON = {
  configFile: false,
  envDir: false,
  logLevel: 'warn',
  cacheDir: join(ROOT, '.cache', 'vite'),
  resolve: { alias: ALIASES },
} satisfies InlineConfig;

/** A script with one letter of another alphabet takes two bytes a letter for as long as it is loaded. */
const ONE_BYTE_LETTERS = { charset: 'ascii', comments: { jsdoc: false } } as const;

/** Each HTML file in `frontend/` is a page. */
export function pageConfig(): InlineConfig {
  const pages = readdirSync(FRONTEND).filter((name) => name.endsWith('.html'));

  return {
    ...COMMON,
    root: FRONTEND,
    envDir: ROOT,
    base: './',
    plugins: [bundledFonts(), precomputedDictionary(), react(), tailwindcss()],
    worker: { format: 'es' },
    build: {
      outDir: join(DIST, 'renderer-dist'),
      emptyOutDir: true,
      target: PAGE_TARGET,
      sourcemap: true,
      reportCompressedSize: false,
      // The bundle is read from the local disk, where the size of a chunk costs no download.
      chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
      rolldownOptions: {
        input: pages.map((name) => join(FRONTEND, name)),
        output: ONE_BYTE_LETTERS,
        checks: { pluginTimings: false },
      },
    },
  };
}

const MAIN_ENTRIES = {
  'main-chromium': join(ROOT, 'entry/main/chromium.ts'),
  'main-electron': join(ROOT, 'entry/main/electron.ts'),
  'transcript-worker': join(ROOT, 'backend/services/sundayPosts/transcriptWorker.ts'),
  'library-worker': join(ROOT, 'backend/services/smartImport/libraryWorker.ts'),
};

/** Both hosts' entry scripts and the workers, unless others are named. What `dependencies` lists is loaded from `node_modules`; the rest is bundled. */
export async function bundleMainProcess(
  input: Record<string, string> = MAIN_ENTRIES,
  outDir = DIST,
): Promise<void> {
  await build({
    ...COMMON,
    root: ROOT,
    publicDir: false,
    ssr: { noExternal: true, external: ['electron', ...Object.keys(MANIFEST.dependencies)] },
    build: {
      ssr: true,
      outDir,
      emptyOutDir: false,
      target: 'node24',
      sourcemap: true,
      rolldownOptions: {
        input,
        output: { ...ONE_BYTE_LETTERS, chunkFileNames: 'main/[name].js' },
      },
    },
  });
}

/** A script that a host runs in a page before the page's own: one file that imports nothing of ours. */
export async function bundlePageScript(entry: string, outputPath: string): Promise<void> {
  await build({
    ...COMMON,
    root: ROOT,
    publicDir: false,
    plugins: [withoutSchemas()],
    build: {
      outDir: dirname(outputPath),
      emptyOutDir: false,
      target: PAGE_TARGET,
      lib: { entry: join(ROOT, entry), formats: ['cjs'], fileName: () => basename(outputPath) },
      rolldownOptions: {
        external: ['electron'],
        output: ONE_BYTE_LETTERS,
        checks: { moduleLevelDirective: false },
      },
    },
  });
}
