/** A structural failure leaves nothing to draw; a cosmetic one costs a single element. */
const SEVERITIES = {
  INVALID_FRAME: 'structural',
  PRESET_MISSING: 'structural',
  MERGE_FAILED: 'structural',
  NODE_FAILED: 'cosmetic',
  MEDIA_FAILED: 'cosmetic',
} as const;

/**
 * Derived from the table's keys, so a new code must be given a severity there first.
 */
export type RenderErrorCode = keyof typeof SEVERITIES;

export class RenderError extends Error {
  override readonly name = 'RenderError';
  readonly severity: (typeof SEVERITIES)[RenderErrorCode];
  readonly timestamp = new Date().toISOString();

  constructor(
    readonly code: RenderErrorCode,
    message: string,
    readonly context: Record<string, unknown> = {},
  ) {
    super(message);
    this.severity = SEVERITIES[code];
  }

  get isStructural(): boolean {
    return this.severity === 'structural';
  }

  get isCosmetic(): boolean {
    return this.severity === 'cosmetic';
  }

  /**
   * `JSON.stringify` calls this. An error's message is not enumerable, so without this method it
   * would be missing from the JSON. The stack is left out.
   */
  toJSON() {
    const { name, code, severity, message, context, timestamp } = this;
    return { name, code, severity, message, context, timestamp };
  }
}
