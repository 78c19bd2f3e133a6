/** The path that says which page this is: the hash when there is one, since a packaged page is one file. */
export function currentRoute(): string {
  return location.hash.startsWith('#/') ? location.hash.slice(1) : location.pathname;
}

/** Whether this is the hidden page that paints thumbnails. It shares its storage with the workspace. */
export function isOvenPage(): boolean {
  return currentRoute().startsWith('/preset-oven');
}

/** Whether this page is the operator's window, the only one that may load and save the service. */
export function isWorkspacePage(): boolean {
  return !['/preset-oven', '/identify', '/projector'].some((route) => currentRoute().startsWith(route));
}
