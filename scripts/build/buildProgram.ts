/*
 * Lists the steps of the program's build and runs them. Each step states its inputs, its outputs
 * and what to run, and all are handed to runIfStale at once, so none may rely on what another
 * writes.
 */
import { cpSync, existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { build, loadEnv } from 'vite';
import { buildBibles } from './bibles';
import { bundleMainProcess, bundlePageScript, pageConfig } from './bundles';
import { DIST, ROOT } from './project';
import { type BuildStep, runIfStale } from './staleness';

/**
 * Read while this module loads. If the folder does not exist, there are simply no copy steps.
 */
const RESOURCES = join(ROOT, 'resources');
/**
 * Inputs of each step that bundles code, so they cover the build scripts and the dependency list
 * too. The data steps name their own inputs instead.
 */
const COMMON_CODE = ['shared', 'scripts/build', 'package.json'];

const PAGE_SCRIPTS = {
  'bridge-chromium.js': 'entry/bridge/chromium.ts',
  'bridge-electron.cjs': 'entry/bridge/electron.ts',
  'dialog-chromium.js': 'shell/chromium/dialogs/page/dialogPage.ts',
};

const pages: BuildStep = {
  name: 'pages',
  inputs: ['frontend', ...COMMON_CODE],
  // The addresses of the help videos.
  settings: loadEnv('production', ROOT),
  outputs: ['renderer-dist'],
  // pageConfig lists the HTML files, and being called in here it does so only when the step runs.
  run: () => build(pageConfig()),
};

const mainProcess: BuildStep = {
  name: 'main',
  inputs: ['entry', 'backend', 'shell', ...COMMON_CODE],
  outputs: ['main-chromium.js', 'main-electron.js', 'transcript-worker.js', 'library-worker.js', 'main'],
  run: bundleMainProcess,
};

const pageScripts = Object.entries(PAGE_SCRIPTS).map(
  ([output, entry]): BuildStep => ({
    name: output,
    inputs: ['entry', 'shell', ...COMMON_CODE],
    outputs: [output],
    run: () => bundlePageScript(entry, join(DIST, output)),
  }),
);

/** Whatever lies in `resources/` ships under `data/`. */
const copiedData = (existsSync(RESOURCES) ? readdirSync(RESOURCES) : []).map(
  (name): BuildStep => ({
    name: `resources-${name}`,
    inputs: [`resources/${name}`],
    outputs: [`data/${name}`],
    // With recursive, an entry may be a folder as well as a single file.
    run: () => cpSync(join(RESOURCES, name), join(DIST, 'data', name), { recursive: true }),
  }),
);

/**
 * Data made by code, which is why that code stands among the inputs: a change to how verses are
 * cleaned changes the result.
 */
const generatedData: BuildStep[] = [
  {
    name: 'bibles',
    inputs: ['scripts/build/bibles.ts', 'backend/services/bible', 'shared/bible'],
    outputs: ['data/bibles'],
    run: () => buildBibles(join(DIST, 'data', 'bibles')),
  },
];

/** Brings `dist/` up to date. */
export async function buildProgram(): Promise<void> {
  const startedAt = performance.now();
  const steps = [pages, mainProcess, ...pageScripts, ...copiedData, ...generatedData];

  // One failed step rejects the whole build, and the time below is then not printed.
  const ran = await Promise.all(steps.map(runIfStale));
  if (ran.includes(true)) console.log(`Built in ${((performance.now() - startedAt) / 1000).toFixed(1)} s`);
}
