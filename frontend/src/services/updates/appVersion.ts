import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('appVersion');

let known: Promise<string | null> | undefined;

async function askForVersion(): Promise<string | null> {
  const version = await window.appAPI.update.getVersion().catch(() => null);
  if (version) return version;

  logger.debug('App version unavailable');
  known = undefined;
  return null;
}

/** Asks the main process once. Where it cannot tell, a later call asks again. */
export function getAppVersion(): Promise<string | null> {
  known ??= askForVersion();
  return known;
}
