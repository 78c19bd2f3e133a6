/** What a text box of a preset is for. Content is poured into a preset by role. */
export type TextRole =
  | 'plain-text'
  | 'verse'
  | 'verse-address'
  | 'verse-version'
  | 'verse-copyright'
  | 'song-lyrics'
  | 'song-title'
  | 'song-copyright'
  | 'song-number'
  | 'song-section'
  | 'song-lyric-line'
  | `song-lyric-line-${1 | 2 | 3 | 4 | 5 | 6 | 7 | 8}`
  | 'song-bar'
  | 'slide-title'
  | 'slide-subtitle'
  | 'slide-body'
  | 'slide-quote'
  | 'passage-text'
  | 'passage-address'
  | 'slide-notes'
  | 'slide-text';
