import { defineConfig } from 'vitest/config';
import { ALIASES } from './scripts/build/project.ts';
import { PATIENCE_MS } from './scripts/unitTests/patience.ts';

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
