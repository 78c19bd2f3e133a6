/*
 * Tables of addresses check which windows the page policy lets open, which pages count as the
 * program's own, and where a page may navigate. Each case builds a policy for an install folder
 * and puts one address to the classifier or the navigation guard.
 */
import { wasPrevented } from '@shell/common/Emitter';
import { FakeWindow } from '@shell/testing/FakeWindow';
import { expect, it } from 'vitest';
import { type AppPagePolicy, classifyWindowOpen, isOwnAppPage } from './appPagePolicy';
import { attachNavigationGuard } from './navigationGuard';

/**
 * A drive letter or a leading double backslash makes the folder a Windows one, whose paths compare
 * without regard to case.
 */
function installedIn(folder: string, rest?: Partial<AppPagePolicy>): AppPagePolicy {
  return {
    mainIndexPath: `${folder}/index.html`,
    outputShellPath: `${folder}/output-shell.html`,
    pathPlatform: /^(\w:|\\\\)/.test(folder) ? 'win32' : 'posix',
    ...rest,
  };
}

// A bare percent sign in a folder name must match both as written and as %25, while an encoded
// slash must not pass for a separator.
it.each([
  ['/My Church', 'file:///My%20Church', 'output'],
  ['/100%Church', 'file:///100%Church', 'output'],
  ['/100%Church', 'file:///100%25Church', 'output'],
  ['/100%20Church', 'file:///100%20Church', 'output'],
  ['C:\\Orvane', 'file:///c:/ORVANE', 'output'],
  ['\\\\server\\share', 'file://server/share', 'output'],
  ['/Orvane', 'file:///orvane', 'deny'],
  ['/a/b', 'file:///a%2Fb', 'deny'],
  ['/Orvane', 'https://example.com/Orvane', 'deny'],
])('installed in %s, the output page under %s is %s', (folder, address, kind) => {
  expect(classifyWindowOpen(`${address}/output-shell.html?role=stage`, installedIn(folder))).toBe(kind);
});

// Sign-in hosts must match exactly, so another port or a subdomain is denied, and the handler host
// opens at its sign-in path but not at its root. The main page is the program's own and still may
// not open as a window.
it.each([
  ['file:///app/index.html#/oven', 'deny', true],
  ['file:///app/splash.html', 'deny', false],
  ['http://localhost:5173/output-shell.html', 'output', true],
  ['http://localhost:5173/other', 'dev', true],
  ['http://localhost:5174/', 'deny', false],
  ['https://accounts.example/signin', 'oauth', false],
  ['https://accounts.example:8443/', 'deny', false],
  ['http://accounts.example/', 'deny', false],
  ['https://evil.accounts.example/', 'deny', false],
  ['https://ours.hosting.example/__/auth/handler', 'oauth', false],
  ['https://ours.hosting.example/', 'deny', false],
  ['https://theirs.hosting.example/__/auth/handler', 'deny', false],
  ['nonsense', 'deny', false],
])('%s opens as %s (own page: %s)', (address, kind, isOwn) => {
  const policy = installedIn('/app', {
    devServerOrigin: 'http://localhost:5173',
    signInHosts: { providers: ['accounts.example'], handler: 'ours.hosting.example' },
  });

  expect([classifyWindowOpen(address, policy), isOwnAppPage(address, policy)]).toEqual([kind, isOwn]);
});

it.each([
  ['file:///100%Church/index.html#/', true],
  ['file:///100%25Church/output-shell.html', true],
  ['file:///100%Church/dropped.jpg', false],
  ['https://example.com/', false],
])('a page may go to %s: %s', (url, isAllowed) => {
  const page = new FakeWindow().webContents;
  attachNavigationGuard(page, installedIn('/100%Church'), 'output');

  // The guard blocks by preventing the event, hence the negation.
  expect(wasPrevented((event) => page.emit('will-navigate', event, url))).toBe(!isAllowed);
});
