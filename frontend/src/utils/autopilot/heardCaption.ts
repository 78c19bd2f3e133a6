import { timeOfDay } from './timeOfDay';

interface Hearing {
  /** The last time. */
  heardAt: number;
  /** How often, if more than once. */
  times?: number;
  /** Of the translation. */
  version?: string;
}

/** When a verse was heard, and in which translation it is shown. */
export function heardCaption({ heardAt, times = 1, version }: Hearing): string {
  const heard = `Heard at ${timeOfDay(heardAt)}${times > 1 ? ` (${times}×)` : ''}`;
  return version ? `${heard} · ${version}` : heard;
}
