/*
 * Turns a text with emphasis marks into spans, either as one flow or with a styled box around each
 * line. The line feeds between boxes are put back as text, so both forms have the same text
 * content.
 */
import { type EmphasisRun, parseEmphasisRuns } from '@shared/presets/emphasis';
import type { PresetNode } from '@shared/presets/node';
import { type CSSProperties, Fragment } from 'react';
import { emphasisStyle } from '@/utils/drawing/text/textStyle';

interface WordsProps {
  text: string;
  fontWeight: PresetNode['fontWeight'];
  /** Gives each line a box of its own, in this style. */
  lineStyle?: CSSProperties;
  /** Leaves lines without words out of `lineStyle`. */
  skipsEmptyLines?: boolean;
}

/**
 * Cuts runs at line feeds, each piece keeping its emphasis. A bold 'a\nb' followed by a plain 'c'
 * gives two lines: bold 'a', then bold 'b' with plain 'c'.
 */
function linesOf(runs: readonly EmphasisRun[]): EmphasisRun[][] {
  const lines: EmphasisRun[][] = [[]];

  for (const run of runs) {
    for (const [index, text] of run.text.split('\n').entries()) {
      if (index > 0) lines.push([]);
      lines.at(-1)?.push({ ...run, text });
    }
  }
  return lines;
}

/**
 * A line without runs also counts as empty, since every() is true for an empty array.
 */
const isEmpty = (line: readonly EmphasisRun[]) => line.every(({ text }) => text.trim() === '');

/** A text with its emphasis. */
export function Words({ text, fontWeight, lineStyle, skipsEmptyLines = false }: WordsProps) {
  const runs = parseEmphasisRuns(text);
  const draw = (drawn: readonly EmphasisRun[]) =>
    drawn.map((run, index) =>
      run.bold || run.italic ? (
        <span key={index} style={emphasisStyle(run, fontWeight)}>
          {run.text}
        </span>
      ) : (
        run.text
      ),
    );

  return (
    <span data-text-content className="own-direction">
      {lineStyle
        ? linesOf(runs).map((line, index) => (
            <Fragment key={index}>
              {index > 0 && '\n'}
              {skipsEmptyLines && isEmpty(line) ? draw(line) : <span style={lineStyle}>{draw(line)}</span>}
            </Fragment>
          ))
        : draw(runs)}
    </span>
  );
}
