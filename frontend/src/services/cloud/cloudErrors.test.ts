/*
 * Runs both classifiers over one table of codes, with and without a service prefix.
 */
import { expect, it } from 'vitest';
import { isAccessDeniedError, isRetryableCloudError } from './cloudErrors';

// Columns: code, retryable, denied. A cancelled call and an error without a code are neither.
it.each([
  ['firestore/unavailable', true, false],
  ['auth/network-request-failed', true, false],
  ['permission-denied', false, true],
  ['firestore/not-found', false, true],
  ['cancelled', false, false],
  [undefined, false, false],
])('sorts the failure %s', (code, isRetryable, isDenied) => {
  const error = Object.assign(new Error('failed'), { code });

  expect(isRetryableCloudError(error)).toBe(isRetryable);
  expect(isAccessDeniedError(error)).toBe(isDenied);
});
