import { createStackParser, createTransport, makeSession, Scope } from '@sentry/core';
import {
  nodeStackLineParser,
  ServerRuntimeClient,
  type ServerRuntimeClientOptions,
} from '@sentry/core/server';
import { redactLogLines } from '../utils/logRedaction';
import type { LoggedError } from './describeError';
import { scrubCrashEvent } from './scrubCrashEvent';

interface CrashClientOptions {
  /** The address of the publisher's project, with its public key. */
  dsn: string;
  version: string;
  isPackaged: boolean;
  /** Whether this client also tells that the program ran, for release health. */
  countsRun: boolean;
  fetch(url: string, init: RequestInit): Promise<Response>;
}

export type CrashClient = ReturnType<typeof createCrashClient>;

/** Reports errors to the publisher's Sentry project, from either process. It sends nothing until it is enabled. */
export function createCrashClient({ dsn, version, isPackaged, countsRun, fetch }: CrashClientOptions) {
  // Release health counts runs by exactly this form.
  const release = `orvane@${version}`;
  const environment = isPackaged ? 'production' : 'development';

  const client = new ServerRuntimeClient<ServerRuntimeClientOptions>({
    dsn,
    release,
    environment,
    enabled: false,
    // Its own hooks would take in console lines, requests and clicks, with the church's own words in them.
    integrations: [],
    traceLifecycle: 'static',
    stackParser: createStackParser(nodeStackLineParser()),
    beforeSend: scrubCrashEvent,
    transport: (options) =>
      createTransport(options, async ({ body }) => {
        const { status, headers } = await fetch(options.url, {
          method: 'POST',
          body: typeof body === 'string' ? body : new Uint8Array(body),
        });
        return {
          statusCode: status,
          headers: {
            'retry-after': headers.get('Retry-After'),
            'x-sentry-rate-limits': headers.get('X-Sentry-Rate-Limits'),
          },
        };
      }),
  });
  client.init();

  const run = new Scope();

  return {
    setEnabled(isEnabled: boolean): void {
      client.getOptions().enabled = isEnabled;
      if (!isEnabled || !countsRun || run.getSession()) return;

      const session = makeSession({ release, environment });
      run.setSession(session);
      client.captureSession(session);
    },

    /** `isHandled` is false for an error that nothing had expected. */
    capture({ namespace, message, error, recentLines }: LoggedError, isHandled = true): void {
      const scope = run.clone();
      scope.setTag('logContext', namespace);
      for (const line of redactLogLines(recentLines)) scope.addBreadcrumb({ message: line });

      const exception = error instanceof Error ? error : new Error(message);
      client.captureException(exception, { mechanism: { type: 'generic', handled: isHandled } }, scope);
    },
  };
}
