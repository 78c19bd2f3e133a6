const TRANSIENT_CODES = new Set([
  'unavailable',
  'deadline-exceeded',
  'resource-exhausted',
  'internal',
  'aborted',
  'network-error',
  'network-request-failed',
]);

const ACCESS_DENIED_CODES = new Set(['permission-denied', 'not-found', 'unauthenticated']);

/** The code without the service's prefix: "firestore/unavailable" gives "unavailable". */
function codeOf(error: unknown): string | null {
  if (typeof error !== 'object' || error === null || !('code' in error)) return null;
  if (typeof error.code !== 'string') return null;

  return error.code.slice(error.code.indexOf('/') + 1);
}

/** Whether the same call may succeed a moment later. */
export function isRetryableCloudError(error: unknown): boolean {
  const code = codeOf(error);
  return code !== null && TRANSIENT_CODES.has(code);
}

/** Tells a refusal from a service that could not be reached. */
export function isAccessDeniedError(error: unknown): boolean {
  const code = codeOf(error);
  return code !== null && ACCESS_DENIED_CODES.has(code);
}
