import type { Shell } from '@shell/shell';
import { type AppPagePolicy, isOwnAppPage } from './appPagePolicy';

const USED_PERMISSIONS: ReadonlySet<string> = new Set([
  'microphone',
  'speaker-selection',
  'midi',
  'clipboard-read',
  'clipboard-sanitized-write',
]);

/** Pages open no windows, unless they are given a policy later, and get only what the program uses itself. */
export function restrictPages(
  { app, windows }: Pick<Shell, 'app' | 'windows'>,
  pagePolicy: AppPagePolicy,
): void {
  app.on('web-contents-created', (page) => page.setWindowOpenHandler(() => ({ action: 'deny' })));
  windows.setPermissionHandler(
    ({ permission, url }) => USED_PERMISSIONS.has(permission) && isOwnAppPage(url, pagePolicy),
  );
}
