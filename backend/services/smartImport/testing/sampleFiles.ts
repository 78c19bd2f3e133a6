/*
 * Builds sample song files in memory, as bytes or text, in the formats of several presentation
 * programs. Most builders start from the same labelled slides and wrap them in one format,
 * together with clutter that a reader has to see through. The ProPresenter builders share the RTF
 * writer, and the newer format also rests on a few helpers that write protobuf by hand. The ZIP
 * bundle is put together byte by byte, because its end records must be wrong in a chosen way.
 */
import { deflateRawSync } from 'node:zlib';
import { runsOf } from '@shared/utils/collections/runsOf';
import { zipSync } from 'fflate';

// Files of the other programs' formats, as untidy as real ones: fields we don't know, doubled text, small print.

/** A song as labelled slides, each a text with line breaks. Neighbours that share a label share a group. */
export type Slides = [label: string, text: string][];

/**
 * Each item keeps its index in the whole list, from which the cue ids are made. A label that comes
 * back after another one starts a second group.
 */
const groupsOf = (slides: Slides) => runsOf([...slides.entries()], ([, [label]]) => label);

export function rtfOf(text: string): string {
  const escaped = text
    .replace(/[^\0-\x7f]/g, (character) => `\\u${character.charCodeAt(0)} `)
    .replaceAll('\n', '\\\n');
  return `{\\rtf1\\ansi\\ansicpg1252\\cocoartf2639\n{\\fonttbl\\f0\\fswiss\\fcharset0 Helvetica;}\n{\\*\\expandedcolortbl;;}\n\\pard\\qc\\f0\\fs120\\uc0 ${escaped}}`;
}

/**
 * Seven bits to a byte, the lowest first, with 128 added to every byte but the last: 300 gives 172
 * and 2. Dividing instead of shifting keeps values beyond 32 bits right, which `2 ** 40` below
 * needs.
 */
function varint(value: number): Buffer {
  return value < 128
    ? Buffer.of(value)
    : Buffer.concat([Buffer.of((value % 128) + 128), varint(Math.floor(value / 128))]);
}

/**
 * A protobuf field with a length: `field(1, 'ab')` gives the bytes 10, 2, 97, 98. The pieces are
 * joined before they are measured, so nested messages are built from the inside out and the length
 * counts bytes, not characters. Without content it is an empty message.
 */
export function field(number: number, ...content: (string | Buffer)[]): Buffer {
  const data = Buffer.concat(content.map((piece) => Buffer.from(piece)));
  return Buffer.concat([varint(number * 8 + 2), varint(data.length), data]);
}

const uintField = (number: number, value: number) => Buffer.concat([varint(number * 8), varint(value)]);
/**
 * One field each of the varint, eight-byte and four-byte kinds. A reader must skip each by its
 * wire type to find what follows.
 */
const UNKNOWN_FIELDS = Buffer.concat([
  uintField(90, 2 ** 40),
  varint(91 * 8 + 1),
  Buffer.alloc(8),
  varint(92 * 8 + 5),
  Buffer.alloc(4),
]);

export function proPresenter7File(slides: Slides, { name = 'Untitled', ccli = 0 } = {}): Buffer {
  const box = (boxName: string, text: string, ...more: Buffer[]) =>
    field(1, field(1, UNKNOWN_FIELDS, field(2, boxName), field(13, field(5, rtfOf(text))), ...more));

  const cues = slides.map(([, text], index) => {
    // Two boxes hold the same words, one a footer and one a text that `slides` lacks, so a reader
    // that takes every box returns more than the song.
    const boxes = [
      box('Lyrics', text),
      box('Shadow', text),
      box('CCLI Footer', 'Licence 99'),
      box('Old', 'hidden words', uintField(16, 1)),
    ];
    // An empty field 10 stands before the filled one, so taking the first finds no boxes.
    return field(
      13,
      field(1, field(1, `cue-${index}`)),
      field(2, 'loop.mp4'),
      field(10),
      field(10, field(23, field(2, field(1, ...boxes)))),
    );
  });
  // Groups point to their slides by cue id. Each also ends with `gone`, an id that no cue has.
  const groups = groupsOf(slides).map(({ key, items }) =>
    field(
      12,
      field(1, field(2, key)),
      ...items.map(([index]) => field(2, field(1, `cue-${index}`))),
      field(2, field(1, 'gone')),
    ),
  );
  const credits = field(
    14,
    field(1, 'John Newton'),
    field(4, 'Words: Public Domain\r\nMusic: Traditional'),
    uintField(5, 1779),
    uintField(6, ccli),
  );

  // The cues are written last to first, so only the ids in the groups give the right order. The
  // bare `field(12)` is a group without name or slides.
  return Buffer.concat([UNKNOWN_FIELDS, field(3, name), ...groups, field(12), ...cues.toReversed(), credits]);
}

/**
 * Labels and attributes enter the XML unescaped, so they must hold no quotes or markup. The slide
 * text may, since it is in Base64.
 */
export function proPresenter6File(slides: Slides, attributes = ''): string {
  const box = (text: string) =>
    `<RVTextElement><NSString rvXMLIvarName="RTFData">${Buffer.from(rtfOf(text)).toString('base64')}</NSString></RVTextElement>`;
  // Comes before the lyrics and is longer, so neither the first box nor the longest is the right
  // one.
  const credits = box('CCLI Song # 22025, used under a licence that is longer than any lyric on the slide');

  const slide = (text: string) =>
    `<RVDisplaySlide label=""><array rvXMLIvarName="displayElements">${credits}${box(text)}</array></RVDisplaySlide>`;
  const groups = groupsOf(slides).map(
    ({ key, items }) =>
      `<RVSlideGrouping name="${key}"><array rvXMLIvarName="slides"><RVDisplaySlide label="Blank"/>
      ${items.map(([, [, text]]) => slide(text)).join('')}</array></RVSlideGrouping>`,
  );
  return `<?xml version="1.0" encoding="utf-8"?>\r\n<RVPresentationDocument ${attributes}><array rvXMLIvarName="groups">${groups.join('\r\n')}</array></RVPresentationDocument>`;
}

/** Little-endian numbers, each with its width in bytes. */
function packed(...values: [width: 2 | 4 | 8, value: number][]): Buffer {
  return Buffer.concat(
    values.map(([width, value]) => {
      // Little-endian puts the low bytes first, so cutting to the width drops only high ones: 45
      // in two bytes is 45, 0. A value too large for its width is cut without an error.
      const bytes = Buffer.alloc(8);
      bytes.writeBigUInt64LE(BigInt(value));
      return bytes.subarray(0, width);
    }),
  );
}

/** A bundle as ProPresenter writes it: ZIP64, with end records that miss by their own 98 bytes. */
export function probundle(
  files: Record<string, Buffer>,
  { wrong = 'length', declaredSize = 0 } = {},
): Buffer {
  // In a 32-bit field of a ZIP64 archive this means that the real number is in the extra field.
  const wide = 0xffffffff;
  let body = Buffer.alloc(0);
  let directory = Buffer.alloc(0);

  for (const [path, content] of Object.entries(files)) {
    const name = Buffer.from(path);
    const data = deflateRawSync(content);
    // The 24 counts the three eight-byte numbers that follow: full size, packed size and the
    // offset of the entry. That offset is the length of `body` so far, so it must be taken before
    // the entry is appended. A `declaredSize` other than 0 replaces the true full size.
    const extra = packed(
      [2, 1],
      [2, 24],
      [8, declaredSize || content.length],
      [8, data.length],
      [8, body.length],
    );
    // The stretch that the local header and the directory entry have in common. The checksum in it
    // stays 0.
    const common = packed(
      [2, 45],
      [2, 0],
      [2, 8],
      [4, 0],
      [4, 0],
      [4, wide],
      [4, wide],
      [2, name.length],
      [2, extra.length],
    );

    directory = Buffer.concat([
      directory,
      packed([4, 0x02014b50], [2, 45]),
      common,
      packed([2, 0], [8, 0], [4, wide]),
      name,
      extra,
    ]);
    body = Buffer.concat([body, packed([4, 0x04034b50]), common, name, extra, data]);
  }

  const count = Object.keys(files).length;
  // `wrong` chooses which figure is 98 too high, so a directory of 200 bytes is declared as 298.
  // Any other value leaves both figures right.
  const length = directory.length + (wrong === 'length' ? 98 : 0);
  const start = body.length + (wrong === 'start' ? 98 : 0);
  // The ZIP64 locator holds the true offset of its end record in either case, so that record can
  // still be found.
  return Buffer.concat([
    body,
    directory,
    packed(
      [4, 0x06064b50],
      [8, 44],
      [2, 45],
      [2, 45],
      [8, 0],
      [8, count],
      [8, count],
      [8, length],
      [8, start],
    ),
    packed([4, 0x07064b50], [4, 0], [8, body.length + directory.length], [4, 1]),
    packed([4, 0x06054b50], [4, 0], [2, count], [2, count], [4, length], [4, start], [2, 0]),
  ]);
}

/** The parts are numbered backwards, as in a deck that was reordered. A line that starts with "~" is small print. */
export function pptxFile(slides: string[], { listed = true, hidden = [] as number[] } = {}): Uint8Array {
  const run = (text: string, size: number) =>
    `<a:r><a:rPr sz="${size}"/><a:t>${text.replaceAll('&', '&amp;')}</a:t></a:r>`;
  const paragraph = (line: string) => {
    // Small print is 9 points, the rest 40. An ordinary line is split after four characters,
    // "Amaz" and "ing", so runs must be joined without a space.
    const runs = line.startsWith('~')
      ? run(line.slice(1), 900)
      : run(line.slice(0, 4), 4000) + run(line.slice(4), 4000);
    return `<a:p>${runs}<a:fld type="slidenum"><a:t>7</a:t></a:fld></a:p>`;
  };
  // Three slides become slide15, slide10 and slide5, so sorting by file name gives the wrong
  // order. With `listed` off, the ids in the presentation lead to no part.
  const partOf = (index: number) => `slides/slide${(slides.length - index) * 5}.xml`;

  const parts: Record<string, string> = {
    'ppt/presentation.xml': `<p:presentation><p:sldIdLst>${slides.map((_, index) => `<p:sldId id="${256 + index}" r:id="rId${index}"/>`).join('')}</p:sldIdLst></p:presentation>`,
    'ppt/_rels/presentation.xml.rels': `<Relationships>${listed ? slides.map((_, index) => `<Relationship Id="rId${index}" Target="${partOf(index)}"/>`).join('') : ''}</Relationships>`,
  };
  for (const [index, text] of slides.entries()) {
    // `hidden` holds positions in `slides`, counted from 0.
    parts[`ppt/${partOf(index)}`] =
      `<?xml version="1.0"?><p:sld${hidden.includes(index) ? ' show="0"' : ''}><p:sp><p:txBody>${text.split('\n').map(paragraph).join('')}</p:txBody></p:sp></p:sld>`;
  }
  return zipSync(Object.fromEntries(Object.entries(parts).map(([name, xml]) => [name, Buffer.from(xml)])));
}

/**
 * A blank line ends a stanza, so one inside a slide's text would split it. Line ends are converted
 * last, over the whole file, so the slides must come with a plain `\n`.
 */
export function songSelectFile(title: string, slides: Slides, ccli: number): string {
  const stanzas = slides.map(([label, text]) => `${label}\n${text}`).join('\n\n');
  const footer = `CCLI Song # ${ccli}\nJohn Newton\n© Words: Public Domain\nFor use solely with the SongSelect® Terms of Use. All rights reserved. www.ccli.com\nCCLI License # 11111`;
  return `${title}\n\n${stanzas}\n\n${footer}\n`.replaceAll('\n', '\r\n');
}
