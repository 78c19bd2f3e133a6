export interface EmphasisRun {
  text: string;
  bold?: true;
  italic?: true;
  accent?: true;
}

const EMPHASIS_MARK = /\*\*\*(.+?)\*\*\*|\*\*(.+?)\*\*|\*([^*\n\r]+)\*/g;

/** Stands in for an asterisk that belongs to the text, which would otherwise become an emphasis mark. */
export const LOOK_ALIKE_STAR = '∗';

/** For a text that comes from elsewhere, and knows nothing of marks. */
export function withLookAlikeStars(text: string): string {
  return text.replaceAll('*', LOOK_ALIKE_STAR);
}

/** Splits a text at its `***both***`, `**bold**` and `*italic*` marks. A mark never spans lines. */
export function parseEmphasisRuns(markedText: string | null | undefined): EmphasisRun[] {
  const text = markedText ?? '';
  const runs: EmphasisRun[] = [];
  let position = 0;

  for (const match of text.matchAll(EMPHASIS_MARK)) {
    const [marked, both, bold, italic] = match;
    if (match.index > position) runs.push({ text: text.slice(position, match.index) });

    if (both) runs.push({ text: both, bold: true, italic: true, accent: true });
    if (bold) runs.push({ text: bold, bold: true, accent: true });
    if (italic) runs.push({ text: italic, italic: true });
    position = match.index + marked.length;
  }

  if (position < text.length || runs.length === 0) runs.push({ text: text.slice(position) });
  return runs;
}

export function plainTextOf(markedText: string | undefined): string {
  return parseEmphasisRuns(markedText)
    .map((run) => run.text)
    .join('');
}

function splitOffWhiteSpace({ text, bold, italic }: EmphasisRun): EmphasisRun[] {
  return text.split(/(\n)/).flatMap((piece) => {
    const inner = piece.trim();
    if (inner === '' || !(bold || italic)) return { text: piece };

    const start = piece.indexOf(inner);
    return [
      { text: piece.slice(0, start) },
      { text: inner, ...(bold && { bold }), ...(italic && { italic }) },
      { text: piece.slice(start + inner.length) },
    ];
  });
}

function mergeNeighbours(runs: readonly EmphasisRun[]): EmphasisRun[] {
  const merged: EmphasisRun[] = [];

  for (const run of runs.filter(({ text }) => text !== '')) {
    const last = merged.at(-1);
    if (last && last.bold === run.bold && last.italic === run.italic) last.text += run.text;
    else merged.push({ ...run });
  }
  return merged;
}

/** Runs that marks can express: a line break stands alone, and emphasis hugs its words. */
export function normalizeEmphasisRuns(runs: readonly EmphasisRun[]): EmphasisRun[] {
  return mergeNeighbours(runs)
    .flatMap(splitOffWhiteSpace)
    .filter(({ text }) => text !== '');
}

/** The inverse of `parseEmphasisRuns`. */
export function markedTextOf(runs: readonly EmphasisRun[]): string {
  return normalizeEmphasisRuns(runs)
    .map(({ text, bold, italic }) => {
      const mark = '*'.repeat((bold ? 2 : 0) + (italic ? 1 : 0));
      return mark + text + mark;
    })
    .join('');
}
