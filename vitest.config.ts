import { defineConfig } from 'vitest/config';
import { ALIASES } from './scripts/build/project.ts';

export default defineConfig({
  cacheDir: '.cache/vitest',
  resolve: {
    alias: ALIASES,
  },
  test: {
    testTimeout: 30_000,
    hookTimeout: 30_000,
    setupFiles: ['scripts/seedPropertyTests.ts'],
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
          setupFiles: ['scripts/unmountAfterTests.ts'],
        },
      },
    ],
  },
});
