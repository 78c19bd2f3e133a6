/*
 * Publishes the page host, joined by toLoadableUrl, to probe pages as probe.
 */
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { createChromiumPageHost } from '@shell/chromium/page/pageHost';

const host = createChromiumPageHost();
host.expose('probe', { ...host, toLoadableUrl });
