import type { EmphasisRun } from '@shared/presets/emphasis';

/** A place in the document as a selection gives it. */
export interface DomPosition {
  node: Node;
  offset: number;
}

type Emphasis = Pick<EmphasisRun, 'bold' | 'italic'>;

const BLOCK_TAGS = ['DIV', 'P', 'LI'];
const SKIPPED_TAGS = ['SCRIPT', 'STYLE', 'TEMPLATE', 'IMG'];
const EMPHASIS_BY_TAG: Record<string, Emphasis> = {
  B: { bold: true },
  STRONG: { bold: true },
  I: { italic: true },
  EM: { italic: true },
};

const isText = (node: Node): node is Text => node.nodeType === Node.TEXT_NODE;

/** Reads an editable field as runs, and turns places in it into offsets in the text that was read. */
export class EmphasisRunReader {
  readonly #probes: readonly DomPosition[];
  readonly #offsets: number[];
  readonly #runs: EmphasisRun[] = [];
  #text = '';
  /** A block has ended; its line break is written only if more follows. */
  #isBreakPending = false;

  constructor(probes: readonly DomPosition[] = []) {
    this.#probes = probes;
    this.#offsets = probes.map(() => -1);
  }

  /** A probe that lies outside the root gets the offset -1. */
  read(root: Node): { runs: EmphasisRun[]; offsets: number[] } {
    this.#visitChildren(root, {});
    return { runs: this.#runs, offsets: this.#offsets.map((offset) => Math.min(offset, this.#text.length)) };
  }

  #visitChildren(parent: Node, emphasis: Emphasis): void {
    const placeBefore = (index: number) =>
      this.#place((probe) => probe.node === parent && probe.offset === index);

    parent.childNodes.forEach((child, index) => {
      placeBefore(index);
      this.#visit(child, emphasis);
    });
    placeBefore(parent.childNodes.length);
  }

  #visit(node: Node, emphasis: Emphasis): void {
    if (isText(node)) {
      this.#place((probe) => probe.node === node, node.length);
      if (node.length > 0) this.#push({ text: node.data.replaceAll('\u00a0', ' '), ...emphasis });
    } else if (node.nodeName === 'BR') {
      this.#place((probe) => probe.node === node);
      this.#push({ text: '\n' });
    } else if (SKIPPED_TAGS.includes(node.nodeName)) {
      this.#place((probe) => node.contains(probe.node));
    } else if (BLOCK_TAGS.includes(node.nodeName)) {
      this.#endLine();
      this.#visitChildren(node, emphasis);
      this.#isBreakPending = this.#isLineOpen();
    } else {
      this.#visitChildren(node, { ...emphasis, ...EMPHASIS_BY_TAG[node.nodeName] });
    }
  }

  #place(matches: (probe: DomPosition) => boolean, textLength = 0): void {
    const position = this.#text.length + (this.#isBreakPending ? 1 : 0);

    this.#probes.forEach((probe, index) => {
      if (matches(probe)) this.#offsets[index] = position + Math.min(probe.offset, textLength);
    });
  }

  #isLineOpen(): boolean {
    return this.#text !== '' && !this.#text.endsWith('\n');
  }

  #endLine(): void {
    this.#isBreakPending = false;
    if (this.#isLineOpen()) this.#push({ text: '\n' });
  }

  #push(run: EmphasisRun): void {
    if (this.#isBreakPending) this.#endLine();

    this.#runs.push(run);
    this.#text += run.text;
  }
}

/** The emphasis of what is typed at a place in an editable field. */
export function emphasisAt(field: HTMLElement, place: Node): Emphasis {
  const emphasis: Emphasis = {};
  for (let node: Node | null = place; node && node !== field; node = node.parentNode)
    Object.assign(emphasis, EMPHASIS_BY_TAG[node.nodeName]);
  return emphasis;
}

/** Replaces the element's children with the runs. */
export function writeEmphasisRuns(element: HTMLElement, runs: readonly EmphasisRun[]): void {
  const wrap = (tag: string, child: Node | string) => {
    const created = element.ownerDocument.createElement(tag);
    created.append(child);
    return created;
  };

  element.replaceChildren(
    ...runs.map(({ text, bold, italic }) => {
      const slanted = italic ? wrap('i', text) : text;
      return bold ? wrap('b', slanted) : slanted;
    }),
  );
  // With a piece of its own for each line, the browser takes seconds to delete a few hundred.
  element.normalize();
}

/** The place of a text offset in an element that `writeEmphasisRuns` has filled. */
export function domPositionAtOffset(element: HTMLElement, offset: number): DomPosition {
  let remaining = offset;

  function search(parent: Node): DomPosition | undefined {
    for (const [index, node] of [...parent.childNodes].entries()) {
      if (isText(node)) {
        if (remaining <= node.length) return { node, offset: remaining };
        remaining -= node.length;
      } else if (node.nodeName === 'BR') {
        if (remaining === 0) return { node: parent, offset: index };
        remaining -= 1;
      } else {
        const found = search(node);
        if (found) return found;
      }
    }
  }

  return search(element) ?? { node: element, offset: element.childNodes.length };
}
