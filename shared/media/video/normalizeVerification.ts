const NORMALIZE_FAIL_REASONS = [
  'empty-output',
  'frame-count',
  'duration',
  'alpha-lost',
  'audio-lost',
  'commit-refused',
  'encode-failed',
  'conversion-invalid',
  'begin-failed',
  'sink-write-failed',
  'job-threw',
  'no-stream-url',
  'unknown-dimensions',
  'encoder-unsupported',
  'source-read-failed',
  'adjust-webgl2-unavailable',
  'adjust-context-lost',
  'unknown',
] as const;

export type NormalizeFailReason = (typeof NORMALIZE_FAIL_REASONS)[number];

/** Only these words are stored and logged: a codec's own message can quote the file. Details follow a colon. */
export function toNormalizeFailReason(reason: string): NormalizeFailReason {
  const [word] = reason.split(':');

  return NORMALIZE_FAIL_REASONS.find((known) => known === word) ?? 'unknown';
}

export type Verdict = { ok: true; reason: null } | { ok: false; reason: NormalizeFailReason };

/** What a job knows of its output before there is any. */
export interface OutputExpectation {
  expectedFrames: number;
  sourceDurationMs: number;
  fpsChanged: boolean;
}

interface VerificationInput extends OutputExpectation {
  outputBytes: number;
  outputFrames: number;
  outputDurationMs: number;
}

/** The gate that an encode passes twice: in the page, and again before the main process installs it. */
export function evaluateVerification(output: VerificationInput): Verdict {
  const frameTolerance = output.fpsChanged ? 2 : 1;
  const durationToleranceMs = Math.max(1, 0.02 * output.sourceDurationMs);

  if (output.outputBytes <= 0) return { ok: false, reason: 'empty-output' };
  if (Math.abs(output.outputFrames - output.expectedFrames) > frameTolerance)
    return { ok: false, reason: 'frame-count' };
  if (Math.abs(output.outputDurationMs - output.sourceDurationMs) > durationToleranceMs)
    return { ok: false, reason: 'duration' };

  return { ok: true, reason: null };
}
