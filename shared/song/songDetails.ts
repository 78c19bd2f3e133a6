/** What is told about a song beside its title, in a line of text each. */
export const SONG_DETAILS = ['artist', 'copyright', 'ccli'] as const;

export type SongDetail = (typeof SONG_DETAILS)[number];

/** A record with every detail, each as `read` gives it. */
export function songDetails<Value>(read: (detail: SongDetail) => Value): Record<SongDetail, Value> {
  return { artist: read('artist'), copyright: read('copyright'), ccli: read('ccli') };
}
