import { posix, win32 } from 'node:path';

/** Says which addresses are the program's own pages. */
export interface AppPagePolicy {
  mainIndexPath: string;
  outputShellPath: string;
  /** Only in a development run. */
  devServerOrigin?: string;
  /** The hosts of the sign-in pages that may open as pop-ups. */
  signInHosts?: { providers: string[]; handler?: string };
  pathPlatform?: 'win32' | 'posix';
}

export type WindowOpenKind = 'output' | 'dev' | 'oauth' | 'deny';

const DEV_OUTPUT_SHELL_PATHNAME = '/output-shell.html';

export function classifyWindowOpen(url: string, policy: AppPagePolicy): WindowOpenKind {
  const address = URL.parse(url);
  if (!address) return 'deny';
  if (isPackagedFile(address, policy.outputShellPath, policy)) return 'output';

  if (address.origin === policy.devServerOrigin) {
    return address.pathname === DEV_OUTPUT_SHELL_PATHNAME ? 'output' : 'dev';
  }
  return isOAuthPopupAddress(address, policy) ? 'oauth' : 'deny';
}

export function isOwnAppPage(url: string, policy: AppPagePolicy): boolean {
  const address = URL.parse(url);
  if (!address) return false;

  return (
    address.origin === policy.devServerOrigin ||
    isPackagedFile(address, policy.mainIndexPath, policy) ||
    isPackagedFile(address, policy.outputShellPath, policy)
  );
}

/** The only part of an address that is safe to log. */
export function addressProtocol(url: string): string {
  return URL.parse(url)?.protocol ?? 'unparseable';
}

function isOAuthPopupAddress(address: URL, { signInHosts }: AppPagePolicy): boolean {
  if (!signInHosts || address.protocol !== 'https:' || address.port !== '') return false;

  return (
    signInHosts.providers.includes(address.hostname) ||
    (address.hostname === signInHosts.handler && address.pathname.startsWith('/__/auth/'))
  );
}

/**
 * A page's address is either the escaped path, or the raw path with only "#" and "?" escaped (what the
 * shell's file loader makes). Both are compared, so that a folder named "100%20Church" keeps its name.
 */
function isPackagedFile(address: URL, filePath: string, { pathPlatform }: AppPagePolicy): boolean {
  if (address.protocol !== 'file:') return false;

  const isWindows = (pathPlatform ?? process.platform) === 'win32';
  const fold = (text: string) => (isWindows ? text.toLowerCase() : text);
  const addressSide = hostAndPath(address);
  const fileSide = isWindows ? windowsPathAsUrlPath(filePath) : posix.normalize(filePath);
  if (fold(decodePercentTolerant(addressSide)) === fold(fileSide)) return true;

  const rawAddress = URL.parse(`file://${fileSide.replaceAll('#', '%23').replaceAll('?', '%3F')}`);
  return rawAddress !== null && fold(hostAndPath(rawAddress)) === fold(addressSide);
}

function hostAndPath({ host, pathname }: URL): string {
  return host ? `//${host}${pathname}` : pathname;
}

function windowsPathAsUrlPath(filePath: string): string {
  const path = win32.normalize(filePath).replaceAll('\\', '/');
  return /^[a-z]:/i.test(path) ? `/${path}` : path;
}

/** Leaves alone what is not valid UTF-8, and what would decode to a folder separator. */
function decodePercentTolerant(text: string): string {
  return text.replace(/(%[0-9a-f]{2})+/gi, (run) => {
    try {
      const decoded = decodeURIComponent(run);
      return /[/\\]/.test(decoded) ? run : decoded;
    } catch {
      return run;
    }
  });
}
