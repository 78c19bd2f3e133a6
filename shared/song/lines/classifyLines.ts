import { markAdLibs } from './adLibPasses';
import { describeLiveLines, type SongLine } from './liveLines';
import { isCreditOrCue, isMarkerLine } from './metadataLines';

export interface LineVerdict {
  cls: 'lyric' | 'metadata' | 'adlib';
  /** What a slide's mark stores for a line that is not a lyric. */
  group?: string;
}

/** A stanza or a slide. */
export interface LyricUnit {
  lines: readonly string[];
}

/** One verdict for each line; `units` gives each line's stanza. */
function classifyLyricLines(lines: readonly string[], units: readonly number[]): LineVerdict[] {
  const verdicts = lines.map((): LineVerdict => ({ cls: 'lyric' }));
  const songLines: SongLine[] = [];
  let followsMetadata = false;

  for (const [index, text] of lines.entries()) {
    const isCredit = isCreditOrCue(text);

    if (isCredit || isMarkerLine(text)) {
      verdicts[index] = { cls: 'metadata', group: 'metadata' };
      followsMetadata ||= isCredit;
    } else {
      songLines.push({ index, text, unit: units[index] ?? 0, followsMetadata });
      followsMetadata = false;
    }
  }

  const liveLines = describeLiveLines(songLines);
  markAdLibs(liveLines);
  for (const { index, mark } of liveLines) {
    if (mark) verdicts[index] = { cls: 'adlib', group: mark };
  }
  return verdicts;
}

/** The verdicts of each stanza's lines, judged against the whole song. */
export function classifyStanzaLines(stanzas: readonly LyricUnit[]): LineVerdict[][] {
  const verdicts = classifyLyricLines(
    stanzas.flatMap(({ lines }) => lines),
    stanzas.flatMap(({ lines }, unit) => lines.map(() => unit)),
  );
  return stanzas.map(({ lines }) => verdicts.splice(0, lines.length));
}
