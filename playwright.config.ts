import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.e2e.ts',
  tsconfig: 'tsconfig.tools.json',
  fullyParallel: true,
  // Each journey runs a whole program: a main process, a browser and its helpers.
  workers: Math.max(1, Math.floor(availableParallelism() / 2)),
  timeout: 180_000,
  expect: { timeout: 15_000 },
  // A shared build machine can starve a journey. One that passes only on a retry is reported as flaky.
  retries: process.env.CI ? 2 : 0,
  forbidOnly: Boolean(process.env.CI),
  reporter: 'list',
});
