import { DAY_MS } from '../utils/durations';
import { isOnlineLicensedText } from './capabilities';

const SCRIPTURE_FETCHED_AT_KEY = 'scriptureFetchedAt';
const SCRIPTURE_TEXT_REMOVED_KEY = 'scriptureTextRemoved';

/** The oldest cached copy that fetching online text again will accept. */
export const REFRESH_SOURCE_MAX_AGE_MS = 7 * DAY_MS;

type Metadata = Readonly<Record<string, unknown>> | null | undefined;

/** Only licensed online text expires, so only it carries a date. */
export function scriptureFetchedMetadata(
  fetchedAt: string | undefined,
  version: unknown,
  source: unknown,
): { scriptureFetchedAt: string } | undefined {
  return fetchedAt && isOnlineLicensedText(version, source)
    ? { [SCRIPTURE_FETCHED_AT_KEY]: fetchedAt }
    : undefined;
}

export function readScriptureFetchedAt(metadata: Metadata): string | undefined {
  const fetchedAt = metadata?.[SCRIPTURE_FETCHED_AT_KEY];
  return typeof fetchedAt === 'string' && fetchedAt ? fetchedAt : undefined;
}

export function isScriptureTextRemoved(metadata: Metadata): boolean {
  return metadata?.[SCRIPTURE_TEXT_REMOVED_KEY] === true;
}

/** For a slide whose text has been removed: it is not to be fetched again. */
export function markTextRemoved<Facts extends object>(metadata: Facts) {
  return { ...metadata, [SCRIPTURE_FETCHED_AT_KEY]: undefined, [SCRIPTURE_TEXT_REMOVED_KEY]: true };
}

/** Text without a readable date is infinitely old; a date in the future counts as now. */
export function scriptureAgeDays(fetchedAt: string | undefined, now: number): number {
  const time = Date.parse(fetchedAt ?? '');
  return Number.isNaN(time) ? Number.POSITIVE_INFINITY : Math.max(0, now - time) / DAY_MS;
}

export function toFetchedAtIso(ms: unknown): string | undefined {
  return typeof ms === 'number' && ms > 0 ? (new Date(ms).toJSON() ?? undefined) : undefined;
}
