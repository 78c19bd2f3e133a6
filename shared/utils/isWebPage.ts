/**
 * Whether this is a page for people in place of a service's answer. A guest Wi-Fi, a filter or a broken gateway on the way sends
 * one, whatever its status says.
 */
export function isWebPage(body: string): boolean {
  return /^\s*<(?!\?xml)/.test(body);
}
