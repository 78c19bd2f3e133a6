import type { ServiceFrame } from '../frame/ServiceFrame';
import { sitePage } from '../signIn/sitePages';

const PAGES = {
  support: 'Support',
  terms: 'Terms of Service',
  privacy: 'Privacy Policy',
  download: 'Download Orvane',
  changelog: "What's new",
};

/** The web site's pages that anyone may read. They stand for those that a host would write. */
export function startWebsite(cloud: ServiceFrame): void {
  for (const [path, title] of Object.entries(PAGES)) {
    cloud.route(`GET /${path}`, () => sitePage(title, '<p>This local web site has nothing to say here.</p>'));
  }
}
