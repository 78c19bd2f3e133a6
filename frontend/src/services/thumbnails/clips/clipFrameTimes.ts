interface SourceTimes {
  firstTimestamp: number;
  /** Where the video ends, counted from zero rather than from its first frame. */
  durationSeconds: number;
}

/** The moments of a video's first seconds at which a clip's frames are taken. There is always one. */
export function clipFrameTimes(
  { firstTimestamp, durationSeconds }: SourceTimes,
  fps: number,
  maxSeconds: number,
): number[] {
  const start = Number.isFinite(firstTimestamp) ? firstTimestamp : 0;
  const end = Number.isFinite(durationSeconds) && durationSeconds > 0 ? durationSeconds : maxSeconds;
  const seconds = Math.min(end - Math.max(0, start), maxSeconds);

  return Array.from({ length: Math.max(1, Math.floor(seconds * fps)) }, (_, index) => start + index / fps);
}
