import type { CloudSettings } from '@shared/config/cloudSettings';
import { PROGRAM_FILES_URL } from '@shared/shell/loadableUrl';

/** Where a page's own data comes from. A page of `file:` is not on the list: that would mean every file there is. */
const OWN_SCHEMES = ['data:', 'blob:', 'media:', 'app:', 'thumbnail:'];

const FIREBASE = {
  auth: ['https://identitytoolkit.googleapis.com', 'https://securetoken.googleapis.com'],
  documents: ['https://firestore.googleapis.com'],
};

/** Google's font service keeps its files here. Others keep them beside their style sheets. */
const GOOGLE_FONT_FILES = 'https://fonts.gstatic.com';

/** Each address is reached by requests and by sockets. */
function originsOf(address: string | undefined): string[] {
  const origin = address && URL.parse(address)?.origin;
  return origin?.startsWith('http') ? [origin, origin.replace('http', 'ws')] : [];
}

/** The realtime database hands a client on to another of its servers, a sibling of the one that is set up. */
function databaseSources(address: string | undefined): string[] {
  return originsOf(address).flatMap((origin) => [origin, origin.replace(/\/\/[^.]+\./, '//*.')]);
}

function firebaseSources({
  authEmulator,
  firestoreEmulator,
  databaseEmulator,
  databaseUrl,
}: NonNullable<CloudSettings['firebase']>): string[] {
  return [
    ...(authEmulator ? originsOf(authEmulator) : FIREBASE.auth),
    ...(firestoreEmulator ? originsOf(firestoreEmulator) : FIREBASE.documents),
    ...(databaseEmulator ? originsOf(databaseEmulator) : databaseSources(databaseUrl)),
  ];
}

/** All that `fetch` and sockets may reach from a page: the program's files and schemes, and the services set up. */
export function connectionSources(
  page: Pick<Location, 'protocol'>,
  settings: Partial<CloudSettings> = {},
  fontService: string | undefined = import.meta.env.VITE_WEB_FONTS_URL,
): string[] {
  const { firebase, signInHosts: _opened, ...services } = settings;

  return [
    ...new Set([
      ...(page.protocol === 'file:' ? [] : ["'self'"]),
      ...OWN_SCHEMES,
      ...Object.values(services).flatMap(originsOf),
      ...(firebase ? firebaseSources(firebase) : []),
      // A preview clip takes the fonts it draws with into its pictures.
      ...(fontService ? [new URL(fontService).origin, GOOGLE_FONT_FILES] : []),
    ]),
  ];
}

/** Holds for the rest of the page's life, and comes on top of the policy in its HTML. */
export function limitConnections(): void {
  const sources = connectionSources(location, window.appAPI?.cloudSettings);
  const httpEquiv = 'Content-Security-Policy';
  document.head.append(
    Object.assign(document.createElement('meta'), { httpEquiv, content: `connect-src ${sources.join(' ')}` }),
  );
  if (location.protocol === 'file:') fetchProgramFilesThroughScheme();
}

/** Under `file:` a policy can only allow every file or none, so the page's own come another way. */
function fetchProgramFilesThroughScheme(): void {
  const folder = new URL('.', location.href).href;
  const { fetch } = window;

  window.fetch = (input, init) =>
    fetch(
      typeof input === 'string' && input.startsWith(folder)
        ? PROGRAM_FILES_URL + input.slice(folder.length)
        : input,
      init,
    );
}
