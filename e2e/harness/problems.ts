import type { BrowserContext } from '@playwright/test';

/** The library of the church's documents asks for it after a long failure, to learn whether there is any network. */
const NETWORK_PROBE = 'https://www.google.com/images/cleardot.gif';

const LOCAL_HOST = /^$|(^|\.)localhost$|^127\.|^\[::1\]$/;

/** What the probe reports, and how the main process logs a start-up step that failed or was left out. */
const MAIN_PROCESS_PROBLEM = new RegExp(
  [
    '^\\[problem\\]',
    'Fatal error during application startup',
    'startup continues without it',
    'could not start; its channels are off',
    '(initialization|registration) failed',
    'Failed to (initialize|register)',
    '\\(continuing',
    'step skipped',
    'Channel already registered',
  ].join('|'),
  'i',
);

/** Collects what should fail a journey even when every assertion holds. */
export class Problems {
  readonly #found: string[] = [];
  readonly #expected: RegExp[] = [];

  expect(pattern: RegExp): void {
    this.#expected.push(pattern);
  }

  unexpected(): string[] {
    return this.#found.filter((problem) => !this.#expected.some((pattern) => pattern.test(problem)));
  }

  watchPages(context: BrowserContext): void {
    context.on('weberror', (failure) => {
      const { stack, message } = failure.error();
      this.#found.push(`Uncaught in a page: ${stack || message}`);
    });

    // The browser reports a violation of a page's security policy as an error of its own, and goes on.
    context.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) this.#found.push(message.text());
    });

    context.on('request', (request) => {
      const { hostname, href } = new URL(request.url());
      if (!LOCAL_HOST.test(hostname) && !href.startsWith(NETWORK_PROBE))
        this.#found.push(`A page requested ${href}`);
    });
  }

  readMainLine(line: string): void {
    if (MAIN_PROCESS_PROBLEM.test(line)) this.#found.push(line);
  }
}
