import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

export default defineConfig({
  cacheDir: '.cache/vitest',
  resolve: {
    alias: {
      '@shared': folder('shared'),
      '@cloud': folder('cloud'),
      '@shell': folder('shell'),
      '@backend': folder('backend'),
      '@': folder('frontend/src'),
    },
  },
  test: {
    testTimeout: 30_000,
    hookTimeout: 30_000,
    restoreMocks: true,
    unstubGlobals: true,
    unstubEnvs: true,
    projects: [
      {
        extends: true,
        test: { name: 'main', include: ['{shared,cloud,shell,backend,scripts}/**/*.test.ts'] },
      },
      {
        extends: true,
        test: { name: 'page', environment: 'happy-dom', include: ['frontend/**/*.test.{ts,tsx}'] },
      },
    ],
  },
});
