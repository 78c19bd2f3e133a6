/** What may be done with the text of a Bible translation. */
export interface TranslationCapabilities {
  isPublicDomain: boolean;
  requiresAttribution: boolean;
  requiresFumsReporting: boolean;
  canCommercialUse: boolean;
  offlineAvailable: boolean;
}

const UNKNOWN_FALLBACK: TranslationCapabilities = {
  isPublicDomain: false,
  requiresAttribution: false,
  requiresFumsReporting: false,
  canCommercialUse: false,
  offlineAvailable: false,
};

const PUBLIC_DOMAIN = {
  ...UNKNOWN_FALLBACK,
  isPublicDomain: true,
  canCommercialUse: true,
  offlineAvailable: true,
};

const EXPLICIT_DENY = { ...UNKNOWN_FALLBACK, offlineAvailable: true };

const ONLINE_LICENSED = {
  ...UNKNOWN_FALLBACK,
  requiresAttribution: true,
  requiresFumsReporting: true,
  canCommercialUse: true,
};

/** The exceptions: translations whose standing does not depend on where their text came from. */
const CAPABILITY_TABLE = new Map<string, TranslationCapabilities>([
  ['KJV', PUBLIC_DOMAIN],
  ['ASV', PUBLIC_DOMAIN],
  ['YLT', PUBLIC_DOMAIN],
  ['AKJV', PUBLIC_DOMAIN],
  ['BSB', PUBLIC_DOMAIN],
  ['BBE', EXPLICIT_DENY],
]);

export function getCapabilities(code: string, source?: unknown): TranslationCapabilities {
  return (
    CAPABILITY_TABLE.get(code.toUpperCase()) ?? (source === 'online' ? ONLINE_LICENSED : UNKNOWN_FALLBACK)
  );
}

/** Text of an unknown translation is treated as licensed. */
export function isLicensedTranslation(version: unknown, source?: unknown): boolean {
  return typeof version !== 'string' || !getCapabilities(version.trim(), source).isPublicDomain;
}

/** Text that is ours only on loan: it is sealed on disk, dated, and removed when the licence ends. */
export function isOnlineLicensedText(version: unknown, source: unknown): boolean {
  return (
    source === 'online' &&
    typeof version === 'string' &&
    version.trim() !== '' &&
    isLicensedTranslation(version, source)
  );
}
