/*
 * Turns the events of a listening session into Markdown, in two forms. While the session runs, a
 * header and single lines are rendered for the caller to append; at the end the whole summary is
 * built afresh from all events. Both forms share the heading and the line renderers. Nothing here
 * keeps state or touches the disk.
 */
import type { BroadcastVerse, TranscribedSpeech, TranscriptEvent } from './transcriptFormat';

/**
 * Follows the locale and time zone of the machine, as the heading does, while "Started" and
 * "Ended" in the summary are ISO times in UTC.
 */
const timeOfDay = (time: number) => new Date(time).toLocaleTimeString();
/**
 * Keeps at most one decimal: 0.9125 becomes 912.5, rounds to 913 and gives 91.3%, while 1 gives
 * 100%.
 */
const percent = (confidence: number) => `${Math.round(confidence * 1000) / 10}%`;
const heading = (startedAt: number) => `# Sermon Session — ${new Date(startedAt).toLocaleString()}`;

/** What stands above the lines that are added while the session runs. */
export function renderPartialHeader(startedAt: number): string {
  // The text ends in a blank line, so the first appended line starts a list of its own. The caller
  // puts it in front of the first batch only.
  return `${heading(startedAt)}

_In progress. This is a live partial copy: final transcript lines and verse broadcasts only, appended as they arrive. Interim chunks are in the matching .jsonl. The full summary replaces this file when the session ends cleanly._

## Live Transcript (so far)

`;
}

/** One of those lines. */
export function renderPartialLine(event: TranscribedSpeech | BroadcastVerse): string {
  // A transcript line carries no marker here, since the logger passes on final chunks only. A
  // verse looks the same as in the full event stream.
  return event.type === 'transcript' ? finalLine(event) : streamLine(event);
}

/** The whole session, from its first event to its "session_end". */
export function renderSessionSummary(events: readonly TranscriptEvent[]): string {
  const start = events.find((event) => event.type === 'session_start');
  const end = events.findLast((event) => event.type === 'session_end');
  const startedAt = start?.startedAt ?? 0;
  // Without an end event the session counts as ending when it began, which gives a duration of 0s.
  const endedAt = end?.endedAt ?? startedAt;
  const chunks = events.filter((event) => event.type === 'transcript');
  const finals = chunks.filter(({ isFinal }) => isFinal);
  const verses = events.filter((event) => event.type === 'verse_broadcast');
  // Interim chunks count too, and the set keeps the order of first appearance. With no chunks the
  // string is empty, and the line is left out below.
  const providers = [...new Set(chunks.map(({ provider }) => provider))].join(', ');

  const lines = [
    heading(startedAt),
    '',
    '## Session Info',
    '',
    `- **Tier:** ${start?.tier}`,
    `- **Started:** ${new Date(startedAt).toISOString()}`,
    `- **Ended:** ${new Date(endedAt).toISOString()}`,
    `- **Duration:** ${formatDuration(endedAt - startedAt)}`,
    `- **End reason:** ${end?.reason ?? 'n/a'}`,
    '',
    '## Stats',
    '',
    `- **Transcript chunks:** ${chunks.length} (${finals.length} final, ${chunks.length - finals.length} interim)`,
    `- **Verses broadcast:** ${verses.length}`,
    ...(providers ? [`- **STT providers:** ${providers}`] : []),
    '',
    '## Verses Broadcast',
    '',
    ...(verses.length > 0 ? verseTable(verses) : ['_None._']),
    '',
    '## Final Transcripts',
    '',
    ...(finals.length > 0 ? finals.map(finalLine) : ['_None._']),
    '',
    '## Full Event Stream (interleaved)',
    '',
    'Every transcript chunk and verse broadcast in order, including interims.',
    '',
    ...events.map(streamLine),
  ];
  // The joined lines get a final line break, so the file ends with a complete line.
  return `${lines.join('\n')}\n`;
}

function verseTable(verses: BroadcastVerse[]): string[] {
  return [
    '| Time | Reference | Confidence | Provider | Verse Text |',
    '|---|---|---|---|---|',
    ...verses.map(({ detectedAt, displayText, confidence, provider, verseText }) => {
      // A bare pipe would open another cell and a line break would end the row, so "loved | the",
      // a break and "world" become "loved \| the world".
      const text = verseText.replaceAll('|', '\\|').replaceAll('\n', ' ');
      return `| ${timeOfDay(detectedAt)} | ${displayText} | ${percent(confidence)} | ${provider} | ${text} |`;
    }),
  ];
}

function finalLine({ timestamp, confidence, provider, text }: TranscribedSpeech): string {
  return `- \`${timeOfDay(timestamp)}\` (${percent(confidence)}, ${provider}) — ${text}`;
}

/**
 * Each case returns and there is no default, so under strict type checks an event type added later
 * must get its own case here.
 */
function streamLine(event: TranscriptEvent): string {
  switch (event.type) {
    case 'transcript': {
      const marker = event.isFinal ? '**FINAL**' : 'interim';
      return `- \`${timeOfDay(event.timestamp)}\` ${marker} (${percent(event.confidence)}, ${event.provider}): ${event.text}`;
    }
    case 'verse_broadcast':
      return `- \`${timeOfDay(event.detectedAt)}\` 📖 **BROADCAST** ${event.displayText} (${percent(event.confidence)}, ${event.provider}): ${event.verseText}`;
    case 'session_start':
      return `- \`${timeOfDay(event.startedAt)}\` ▶️ **session_start** (tier=${event.tier})`;
    case 'session_end':
      return `- \`${timeOfDay(event.endedAt)}\` ⏹️ **session_end** (reason=${event.reason ?? 'n/a'})`;
  }
}

/**
 * Rounds down to whole seconds, then takes remainders: 62,000 ms gives "1m 2s", 3,725,000 ms gives
 * "1h 2m 5s" and 999 ms gives "0s". Hours are not folded into days.
 */
function formatDuration(durationMs: number): string {
  const seconds = Math.floor(durationMs / 1000);
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);

  if (hours > 0) return `${hours}h ${minutes % 60}m ${seconds % 60}s`;
  return minutes > 0 ? `${minutes}m ${seconds % 60}s` : `${seconds}s`;
}
