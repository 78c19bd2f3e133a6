const KNOWN_TRANSLATION_CODES = new Set(
  `KJV NKJV AKJV NIV TNIV ESV NASB NASB95 NLT NRSV RSV ASV CSB HCSB MSG AMP AMPC CEV GNT GNB ERV ICB NCV NET
   TPT TLB WEB YLT BBE DRA WYC GW EXB LEB MEV NABRE NIRV NLV PHILLIPS VOICE`.split(/\s+/),
);

const LEADING_MARKS = /^[\s"'“”‘’`\-–—]+/;
const TRAILING_QUOTES = /["'“”‘’`]+$/;
const BRACKETED_SUFFIX = /[\s,;:\-–—]*[([{][^()[\]{}]{1,40}[)\]}]$/;
const BRACKETED_CODE = /[([{]([a-z]{2,8})[)\]}](?:-\d{1,3})?$/i;

/** A last word, which may carry the "-2" that other programs append to the name of a copy. */
const TRAILING_WORD = /[\s,;:\-–—]+([a-z]{2,8})\.?(?:-\d{1,3})?$/i;

function isTranslationCode(word: string): boolean {
  return word === word.toUpperCase() || KNOWN_TRANSLATION_CODES.has(word.toUpperCase());
}

function withoutSuffix(text: string, suffix: RegExp): string {
  const rest = text.replace(suffix, '');
  return /\d/.test(rest) ? rest : text;
}

/** Removes what people put around a citation: quotes, a leading dash, a note in brackets, the translation. */
export function stripReferenceDecoration(text: string): string {
  const unquoted = text.trim().replace(LEADING_MARKS, '').replace(TRAILING_QUOTES, '').trim();
  const bare = withoutSuffix(unquoted, BRACKETED_SUFFIX);

  const word = TRAILING_WORD.exec(bare)?.[1];
  return word && isTranslationCode(word) ? withoutSuffix(bare, TRAILING_WORD) : bare;
}

/** The translation named at the end of a citation, in capitals. */
export function referenceTranslationCode(text: string): string | undefined {
  const unquoted = text.trim().replace(TRAILING_QUOTES, '');
  const word = (BRACKETED_CODE.exec(unquoted) ?? TRAILING_WORD.exec(unquoted))?.[1];
  return word && isTranslationCode(word) ? word.toUpperCase() : undefined;
}
