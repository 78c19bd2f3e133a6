import { type EmphasisRun, normalizeEmphasisRuns } from '@shared/presets/emphasis';
import { retype } from './caret';
import { domPositionAtOffset, EmphasisRunReader } from './emphasisDom';

export type EmphasisKind = 'bold' | 'italic';

const graphemes = new Intl.Segmenter();

/** A caret stands for the word around it, and no character is ever split. */
function affectedRange(text: string, start: number, end: number): [number, number] {
  if (start === end) {
    return [text.slice(0, start).search(/\S*$/), end + text.slice(end).search(/\s|$/)];
  }

  const boundaries = [...graphemes.segment(text)].map(({ index }) => index);
  return [
    boundaries.findLast((index) => index <= start) ?? 0,
    boundaries.find((index) => index >= end) ?? text.length,
  ];
}

/** Sets the emphasis unless all of the range has it already. Null when the range holds only white space. */
function toggledRuns(
  runs: EmphasisRun[],
  start: number,
  end: number,
  kind: EmphasisKind,
): EmphasisRun[] | null {
  const cells = runs.flatMap((run) => run.text.split('').map((text) => ({ ...run, text })));
  const affected = cells.slice(...affectedRange(cells.map(({ text }) => text).join(''), start, end));
  const letters = affected.filter(({ text }) => text.trim() !== '');
  if (letters.length === 0) return null;

  const flag = letters.every((cell) => cell[kind]) ? undefined : true;
  for (const cell of affected) cell[kind] = flag;
  return normalizeEmphasisRuns(cells);
}

/** Toggles bold or italic on the selection in a field, and says whether that changed anything. */
export function toggleEmphasis(field: HTMLElement, kind: EmphasisKind): boolean {
  const selection = field.ownerDocument.getSelection();
  if (!selection?.rangeCount) return false;

  const range = selection.getRangeAt(0);
  const { runs, offsets } = new EmphasisRunReader([
    { node: range.startContainer, offset: range.startOffset },
    { node: range.endContainer, offset: range.endOffset },
  ]).read(field);
  const [start = -1, end = -1] = offsets;

  const toggled = start >= 0 && end >= start && toggledRuns(runs, start, end, kind);
  if (!toggled) return false;

  retype(field, toggled);

  const from = domPositionAtOffset(field, start);
  const to = domPositionAtOffset(field, end);
  selection.setBaseAndExtent(from.node, from.offset, to.node, to.offset);
  return true;
}
