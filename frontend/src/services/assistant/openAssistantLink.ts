import { HANDOFF_PAGES } from '@cloud/signIn';
import { openSignedInWebPage } from '@/services/account/openSignedInWebPage';
import { webPage } from '@/services/account/webApi';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('WrennaLinks');

/** The path and query, where the address is a page at which the web site takes the program's sign-in. */
function handoffPage(address: string): string | undefined {
  const url = URL.parse(address);
  if (!url || url.origin !== URL.parse(webPage('/'))?.origin) return undefined;
  return HANDOFF_PAGES.find((page) => page === url.pathname + url.search);
}

/** Opens a link of the chat in the operator's browser. */
export async function openAssistantLink(address: string): Promise<void> {
  const page = handoffPage(address);
  if (page) return openSignedInWebPage(page);

  const opened = await window.appAPI.shell.openExternal(address).catch(() => null);
  if (!opened?.success) logger.error('Could not open a Wrenna link');
}
