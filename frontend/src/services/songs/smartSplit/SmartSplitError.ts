/**
 * Pairs a message with one of a fixed set of failure codes that callers can branch on.
 */
export type SmartSplitFailure = 'offline' | 'signed_out' | 'unavailable' | 'failed' | 'lines_not_kept';

export class SmartSplitError extends Error {
  override name = 'SmartSplitError';

  constructor(
    readonly code: SmartSplitFailure,
    message: string,
  ) {
    super(message);
  }
}
