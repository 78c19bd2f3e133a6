/*
 * Checks on a fake shell that pages open no windows by default, and that a permission needs both a
 * listed name and a page of the app.
 */
import { createFakeShell } from '@shell/testing/fakeShell';
import { expect, it } from 'vitest';
import { currentAppPagePolicy } from './mainWindowLoader';
import { restrictPages } from './restrictPages';

function restrictedShell() {
  const shell = createFakeShell();
  restrictPages(shell, currentAppPagePolicy(shell.app));
  return shell;
}

it('lets a page without a policy of its own open nothing', () => {
  const shell = restrictedShell();
  const output = shell.windows.create().webContents;
  expect(output.open('file:///app/renderer-dist/output-shell.html')).toBe('deny');
});

it.each([
  ['microphone', 'index.html#/', true],
  ['speaker-selection', 'output-shell.html?role=main', true],
  ['camera', 'index.html', false],
  ['geolocation', 'index.html', false],
  ['microphone', 'other.html', false],
])('grants %s to %s: %s', (permission, page, isGranted) => {
  // This takes the handler that restrictPages registered last. Had none been set, the call would
  // give undefined, which fails the true rows and the false ones alike.
  const isAllowed = restrictedShell().windows.setPermissionHandler.mock.lastCall?.[0];
  expect(isAllowed?.({ permission, url: `file:///app/renderer-dist/${page}` })).toBe(isGranted);
});
