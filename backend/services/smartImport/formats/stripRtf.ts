import iconv from 'iconv-lite';
import { MAX_RTF_DEPTH } from './readLimits';

const SKIP_GROUPS = new Set(
  'fonttbl colortbl stylesheet info pict filetbl fldinst bkmkstart bkmkend'.split(' '),
);

const CODE_PAGES = new Set([874, 932, 936, 949, 950, 1250, 1251, 1252, 1253, 1254, 1255, 1256, 1257, 1258]);
const DEFAULT_CODE_PAGE = 1252;

/** A font may name its own alphabet, and then its text is in that code page whatever the document's is. */
const CODE_PAGE_OF_CHARSET: Record<number, number> = {
  128: 932,
  129: 949,
  134: 936,
  136: 950,
  161: 1253,
  162: 1254,
  163: 1258,
  177: 1255,
  178: 1256,
  186: 1257,
  204: 1251,
  222: 874,
  238: 1250,
};

const TEXT_OF_WORD = new Map(
  Object.entries({
    par: '\n',
    line: '\n',
    tab: ' ',
    lquote: '‘',
    rquote: '’',
    ldblquote: '“',
    rdblquote: '”',
    emdash: '—',
    endash: '–',
    bullet: '•',
  }),
);
const TEXT_OF_SYMBOL: Record<string, string> = { '~': ' ', _: '-', '\n': '\n', '\r': '\n', '\r\n': '\n' };

const TOKEN =
  /\\(?<word>[a-z]+)(?<parameter>-?\d+)? ?|\\'(?<hex>[\da-f]{2})|\\(?<symbol>\r\n|.|$)|(?<brace>[{}])|(?<text>[^\\{}\r\n]+)/gis;
const GROUP_START = /\\(?:(?<ignorable>\*)\s*\\)?(?<word>[a-z]+)/iy;

/** What a group inherits from its parent and gives back when it closes. */
interface GroupState {
  skipped: boolean;
  hidden: boolean;
  /** How many stand-in characters follow a Unicode escape. */
  substitutes: number;
  font?: number;
  /** Of the marked paragraph that is being read. */
  mark?: string;
}

/** Control words that say what a paragraph is for. Its text is put between two of the word's mark. */
export type ParagraphMarks = ReadonlyMap<string, string>;

class RtfReader {
  private output = '';
  /** Text not yet decoded, one character for each byte, so that both bytes of a character meet. */
  private pendingBytes = '';
  private substitutesLeft = 0;
  private codePage = DEFAULT_CODE_PAGE;
  private readonly fontCodePages = new Map<number | undefined, number | undefined>();
  private group: GroupState = { skipped: false, hidden: false, substitutes: 1 };
  private readonly parents: GroupState[] = [];

  constructor(private readonly paragraphMarks: ParagraphMarks) {}

  read(rtf: string): string {
    for (const { index, groups: token = {} } of rtf.matchAll(TOKEN)) {
      if (token.text) this.addText(token.text);
      else if (token.hex) this.addText(String.fromCharCode(Number.parseInt(token.hex, 16)));
      else if (token.symbol && '\\{}'.includes(token.symbol)) this.addText(token.symbol);
      else this.control(token, rtf, index);
    }
    this.flush();
    return this.output;
  }

  private control(
    { word, parameter, symbol = '', brace }: Partial<Record<string, string>>,
    rtf: string,
    index: number,
  ): void {
    this.flush();
    this.substitutesLeft = 0;

    if (brace === '{') this.openGroup(rtf, index + 1);
    else if (brace === '}') this.closeGroup();
    else if (word) this.controlWord(word, parameter === undefined ? undefined : Number(parameter));
    else this.emit(TEXT_OF_SYMBOL[symbol]);
  }

  private openGroup(rtf: string, start: number): void {
    if (this.parents.length > MAX_RTF_DEPTH) throw new Error('The RTF groups are nested too deeply');

    GROUP_START.lastIndex = start;
    const { ignorable, word = '' } = GROUP_START.exec(rtf)?.groups ?? {};

    this.parents.push(this.group);
    this.group = {
      ...this.group,
      skipped: this.group.skipped || Boolean(ignorable) || SKIP_GROUPS.has(word),
    };
  }

  private closeGroup(): void {
    const { mark } = this.group;
    this.group = this.parents.pop() ?? this.group;
    this.switchMark(mark, this.group.mark);
  }

  private switchMark(from: string | undefined, to: string | undefined): void {
    if (from !== to) this.output += (from ?? '') + (to ?? '');
    this.group.mark = to;
  }

  private controlWord(word: string, parameter: number | undefined): void {
    if (word === 'v') this.group.hidden = parameter !== 0;
    this.emit(TEXT_OF_WORD.get(word));

    const mark = this.paragraphMarks.get(word);
    if (mark || word === 'par') this.switchMark(this.group.mark, mark);
    if (parameter === undefined) return;

    if (word === 'f' || word === 'deff') this.group.font = parameter;
    else if (word === 'fcharset') this.fontCodePages.set(this.group.font, CODE_PAGE_OF_CHARSET[parameter]);
    else if (word === 'ansicpg') this.codePage = CODE_PAGES.has(parameter) ? parameter : DEFAULT_CODE_PAGE;
    else if (word === 'uc') this.group.substitutes = Math.max(0, parameter);
    else if (word === 'u') {
      this.emit(String.fromCharCode(parameter));
      this.substitutesLeft = this.group.substitutes;
    }
  }

  private addText(text: string): void {
    const skipped = Math.min(this.substitutesLeft, text.length);
    this.substitutesLeft -= skipped;
    this.pendingBytes += text.slice(skipped);
  }

  private flush(): void {
    if (this.pendingBytes === '') return;

    // Characters beyond one byte were decoded before they reached us, and pass as they are.
    const encoding = `cp${this.fontCodePages.get(this.group.font) ?? this.codePage}`;
    this.emit(
      this.pendingBytes.replace(/[\x80-\xff][^\u0100-\uffff]*/g, (bytes) =>
        iconv.decode(Buffer.from(bytes, 'latin1'), encoding),
      ),
    );
    this.pendingBytes = '';
  }

  private emit(text = ''): void {
    if (!this.group.skipped && !this.group.hidden) this.output += text;
  }
}

export function isRtf(text: string): boolean {
  return /^\s*\{\\(rtf|pard)/.test(text);
}

/**
 * The text of an RTF document, with its empty paragraphs as empty lines; other input is only trimmed.
 * Pass raw bytes as Latin-1, one character for each. Throws only over the nesting limit.
 */
export function extractPlainText(input: string, paragraphMarks: ParagraphMarks = new Map()): string {
  if (!isRtf(input)) return input.trim();

  const lines = new RtfReader(paragraphMarks)
    .read(input)
    .toWellFormed()
    .split(/[\n\u2028]/);
  return lines.map(collapseWhitespace).join('\n').trim();
}

export function collapseWhitespace(line: string): string {
  return line.replace(/\s+/g, ' ').trim();
}

export function splitIntoLines(text: string): string[] {
  return text
    .split(/[\r\n]/)
    .map((line) => line.trim())
    .filter(Boolean);
}

export function stripRtfToLines(rtf: string): string[] {
  return splitIntoLines(extractPlainText(rtf));
}
