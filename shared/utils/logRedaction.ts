const SECRET = '<redacted>';

/** Also at the end of a longer name, as in "refreshToken". */
const SENSITIVE_KEY =
  '(?:api[_-]?key|token|secret|password|passwd|authorization|private[_-]?key|signature)\\b';

// In a serialised record a quote or a backslash comes with a backslash before it.
const ASSIGNMENT = String.raw`(?:\\?["'])?\s*[:=]\s*(?:\\?["'])?`;

// A user's name may hold spaces and apostrophes, so it runs to the next separator, double quote or line end.
const USER_NAME = String.raw`[^\\/"\r\n]+`;

// Where a path or an address begins, also on another computer of the network.
const PATH = String.raw`(?:[A-Za-z]:\\|(?:[A-Za-z][\w+.-]*:)?/|\\\\)`;

// Written small or all in capitals: whatever else stands after a dot may be somebody's name.
const ENDING = String.raw`\.(?:[a-z\d]{1,8}|[A-Z\d]{1,8})`;

/** In this order, so that no token is half taken by two rules. Removing too much is accepted, too little is not. */
const TEXT_RULES: [pattern: RegExp, replacement: string][] = [
  // The engine quotes what it could not parse, which may be a song or a sermon.
  [/token .{1,4}, (?:\.{3})?\\?"[\s\S]{0,80}?"(?:\.{3})? is not valid JSON/gu, 'token in invalid JSON'],
  [/\beyJ[\w-]+\.[\w-]+\.[\w-]+/g, SECRET],
  [/\bBearer\s+[\w.~+/=-]+/gi, `Bearer ${SECRET}`],
  [
    new RegExp(String.raw`(\bauthorization${ASSIGNMENT})(?:Basic|Negotiate|NTLM|Token)\s+[\w.~+/=-]+`, 'gi'),
    `$1${SECRET}`,
  ],
  [/\bAIza[\w-]{20,}/g, SECRET],
  [/(X-Goog-[a-z-]+(?:=|%3D))(?:(?!%26)[^&\s"'<])+/gi, `$1${SECRET}`],
  // A value in quotes may hold blanks.
  [
    new RegExp(String.raw`(${SENSITIVE_KEY}(?:\\?["'])?\s*[:=]\s*(\\?["']))(?:(?!\2).)+`, 'gi'),
    `$1${SECRET}`,
  ],
  [new RegExp(String.raw`(${SENSITIVE_KEY}${ASSIGNMENT})(?:(?!\\["'])[^\s"',}&])+`, 'gi'), `$1${SECRET}`],
  // A file is named after whom it is about. The name may hold the quote itself, so that only ends before such a sign.
  [
    new RegExp(String.raw`(["'])${PATH}[^\r\n]*?(${ENDING})?(\\?\1)(?=\s*(?:$|[,;:)\]}"'\\]|->))`, 'gm'),
    '$1<path>$2$3',
  ],
  [new RegExp(String.raw`(["'])${PATH}[^\r\n]*\1`, 'g'), '$1<path>$1'],
  [/[\p{L}\p{N}_.%+-]{1,64}(?:@|%40)[\p{L}\p{N}.-]+\.\p{L}{2,}/gu, '<email>'],
  [new RegExp(String.raw`(\\[Uu]sers\\+|/(?:Users|home)/)${USER_NAME}`, 'g'), '$1<user>'],
  // The same in the address of a file.
  [/((?:%2F|%5C)(?:Users|home)(?:%2F|%5C))(?:(?!%2F|%5C)[^\s/"])+/gi, '$1<user>'],
];

/** The page's live-level messages that were reviewed and carry no text of the church's own. */
const KNOWN_LIVE_MESSAGE_HEADS = [
  'Slide advance requested',
  'Slide advance superseded',
  'Slide presented',
  'Auto-presenting slide match',
  '✅ Auto-presenting timeline slide',
  '✅ Auto-presenting verse',
  '📥 IPC verse-detected payload received',
  '⚑ verse_confirm prompt received',
  '⚑ verse_confirm resolved',
  '⚑ book_pending opened',
  'Output window connected',
  'Output window disconnected',
  'Screen recognized after its mode changed',
  'Boot timing',
];

const LIVE_LINE = /^(\s*\S*\s*LIVE\s+\[[^\]]*\]\s+)(.*)$/;

/** Takes tokens, keys, e-mail addresses and user names out of log text that may leave the computer. */
export function redactLogText(text: string): string {
  return TEXT_RULES.reduce(
    (redacted, [pattern, replacement]) => redacted.replace(pattern, replacement),
    text,
  );
}

/** As `redactLogText`, and drops the text of every live-level line whose message is not known to be safe. */
export function redactLogLines(lines: readonly string[]): string[] {
  return lines.map((line) => {
    const [, head, body = ''] = LIVE_LINE.exec(line) ?? [];
    const isUnknown = head !== undefined && !KNOWN_LIVE_MESSAGE_HEADS.some((known) => body.startsWith(known));

    return redactLogText(isUnknown ? head + SECRET : line);
  });
}
