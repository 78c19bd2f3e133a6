/*
 * Sets up the unit tests as separate projects: one for the main code, and one for the frontend
 * with happy-dom in place of a browser. On Linux a further project repeats some of the backend
 * tests with an extra setup file, so those run twice there.
 */
import { defineConfig } from 'vitest/config';
import { ALIASES } from './scripts/build/project.ts';
import { PATIENCE_MS } from './scripts/unitTests/patience.ts';

/** What moves and deletes files runs a second time, under Windows' rules for that. */
const WINDOWS_FILES = {
  extends: true as const,
  test: {
    name: 'windows files',
    include: ['backend/{db,protocols,utils/files,services/{bible,media,presets,thumbnails}}/**/*.test.ts'],
    setupFiles: ['scripts/unitTests/windowsFiles.ts'],
  },
};

/**
 * The projects take these shared settings through `extends: true`. Stubbed globals and environment
 * variables are put back between tests, so one test cannot affect the next.
 */
export default defineConfig({
  cacheDir: '.cache/vitest',
  resolve: {
    alias: ALIASES,
  },
  test: {
    testTimeout: 30_000,
    hookTimeout: 30_000,
    expect: { poll: { timeout: PATIENCE_MS } },
    setupFiles: ['scripts/unitTests/waitPatiently.ts', 'scripts/unitTests/limitPropertyTests.ts'],
    restoreMocks: true,
    unstubGlobals: true,
    unstubEnvs: true,
    projects: [
      {
        extends: true,
        test: { name: 'main', include: ['{cloud,devcloud,shared,shell,backend,scripts}/**/*.test.ts'] },
      },
      ...(process.platform === 'linux' ? [WINDOWS_FILES] : []),
      {
        extends: true,
        test: {
          name: 'page',
          environment: 'happy-dom',
          include: ['frontend/**/*.test.{ts,tsx}'],
          setupFiles: ['scripts/unitTests/unmountAfterTests.ts'],
        },
      },
    ],
  },
});
