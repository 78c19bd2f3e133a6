const KEY = String.raw`key\s+(?:of\s+)?[a-g][#b\u266F\u266D]?(?:\s*(?:major|minor|maj|min|m))?`;
const VERSION = String.raw`(?:version|ver\.?|v)\s*\d+`;
const COPY = String.raw`copy(?:\s*\d+)?`;
const PERFORMANCE = 'live|acoustic|radio edit|demo|instrumental|short|long|alt|alternate|remix';

const MARKER = new RegExp(String.raw`^(?:${VERSION}|#?\s*\d+|${COPY}|${PERFORMANCE}|${KEY})$`, 'i');
const BETWEEN_MARKERS = /\s*[,;/&]\s*|\s+and\s+/i;
const FEATURING = new RegExp(
  String.raw`(?:^|${BETWEEN_MARKERS.source}|\s)(?:feat\.?|ft\.?|featuring)\s+\S.*$`,
  'i',
);

const QUOTED = /^["“”‘’'](.+)["“”‘’']$/;
const CONFLICTED_COPY = /\s*[([]\s*conflicted copy[^()[\]]*[)\]]/gi;

/** What may stand at the end of a title, and its text: in brackets, after a dash, or bare. */
const TAILS = [
  /^(.*?)\s*[([]([^()[\]]*)[)\]]$/,
  /^(.*)\s[-–—]\s((?:(?!\s[-–—]\s).)*)$/,
  new RegExp(String.raw`^(.*)\s(${VERSION}|${COPY})$`, 'i'),
  /^(.*?)\s*(#\s*\d+)$/,
];

/** A song's title as a post names it: without what the library, its sync and arrangements have added to it. */
export function postSongTitle(title: string): string {
  let clean = tidy(title);
  for (let next = withoutOne(clean); next !== clean; next = withoutOne(clean)) clean = next;
  return clean || title.trim();
}

const tidy = (text: string) => text.replace(/\s+/g, ' ').trim();

function withoutOne(title: string): string {
  const unquoted = QUOTED.exec(title)?.[1]?.trim();
  if (unquoted) return unquoted;

  const ownCopy = tidy(title.replace(CONFLICTED_COPY, ''));
  if (ownCopy && ownCopy !== title) return ownCopy;

  for (const tail of TAILS) {
    const [, rest = '', text = ''] = tail.exec(title) ?? [];
    if (rest.trim() && isMarker(text)) return rest.trim();
  }
  return title;
}

function isMarker(text: string): boolean {
  if (text.trim() === '') return false;

  const markers = text.replace(FEATURING, '').trim();
  return markers === '' || markers.split(BETWEEN_MARKERS).every((part) => MARKER.test(part.trim()));
}
