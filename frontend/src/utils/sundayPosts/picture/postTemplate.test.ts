/*
 * Draws whole post pictures and checks the boxes that come out: line breaks, sizes, places,
 * shades, and the way back from typed text to plain words. Nearly every test goes through one
 * helper, which lays a picture out for an input and then fills it with that same input. Positions
 * and box sizes are fractions of the picture while font sizes are pixels, so expectations divide
 * or multiply by 1080. Most tests vary one square verse by spreading changes over it.
 */
import { describe, expect, it, test } from 'vitest';
import { buildPostTemplateAndLift } from './buildPostTemplate';
import { evenMap } from './lumaMap';
import { fillPostTemplate, type PostTemplateInput, wordsTypedOver } from './postTemplate';
import { howWordsFit } from './wordsFit';

const VERSE = 'Come to me, all you who are weary and burdened, and I will give you rest.';
const verse = { type: 'verse', size: 'square', words: VERSE, reference: 'Matthew 11:28' } as const;

/**
 * The same input serves twice: the layout is made for its words, and the filling step reads its
 * words, reference and church name as texts. Boxes are found by the end of their id, so a box that
 * was not drawn comes back undefined.
 */
function draw(input: PostTemplateInput) {
  const { template, lift } = buildPostTemplateAndLift(input);
  const { nodes } = fillPostTemplate(template, input);
  const node = (suffix: string) => nodes.find(({ id }) => id.endsWith(suffix));
  return { template, lift, nodes, node, words: node('-words') };
}

describe('the words', () => {
  it('break where a thought ends, and never leave one word alone', () => {
    const { words } = draw(verse);
    // A zero-width space before a line break marks a line that the layout ended, so splitting on
    // the pair shows the layout's own lines. No-break spaces become plain ones first to keep the
    // expected text readable.
    expect(words?.text?.replaceAll('\u00A0', ' ').split('\u200B\n')).toEqual([
      'Come to me,',
      'all you who are',
      'weary and burdened,',
      'and I will',
      'give you rest.',
    ]);
    // 76 is the size at which a verse on a square begins, so these five lines fit without any
    // shrinking.
    expect(words).toMatchObject({ align: 'left', fontSize: 76 });
  });

  it('share their lines, even where nearly all of them belong together', () => {
    const words = 'How Great the Father’s Everlasting Love for All His Children, Come, Let Us Sing It Loud';
    const lines = draw({ ...verse, type: 'song', size: 'tall', words }).words?.text?.split('\n') ?? [];
    expect(lines.length).toBeGreaterThan(3);
    // A line without whitespace between two visible characters holds a single word. The pattern's
    // whitespace includes no-break spaces, so words tied together still count as two.
    expect(lines.filter((line) => !/\S\s\S/.test(line))).toEqual([]);
  });

  it('shrink when there are many, and stay inside the picture', () => {
    const { words } = draw({ ...verse, words: `${VERSE} ${VERSE} ${VERSE}` });
    expect(words?.fontSize).toBeLessThan(76);
    // The lower margin of a square is 0.1 of its height, which leaves 0.9. The fallback height of
    // 1 makes a missing box fail here.
    expect((words?.y ?? 0) + (words?.height ?? 1)).toBeLessThanOrEqual(0.9);
  });

  // Chinese and Thai are written without spaces between words, so lines must break elsewhere.
  // Sixty equal letters offer no such place and are reported as too many.
  it.each([
    ['盼望不是一个愿望，而是一只永远不会放开你的手。', 'well'],
    ['เพราะว่าพระเจ้าทรงรักโลกจนได้ทรงประทานพระบุตรองค์เดียวของพระองค์', 'well'],
    ['a'.repeat(60), 'tooMany'],
  ])('have room for all the lines that %s takes', (words, fit) => {
    const drawn = draw({ ...verse, words, placement: { words, at: { x: 0.5, y: 0.5 } } });
    expect(howWordsFit(drawn.template.geometry)).toBe(fit);
    const { height = 0, fontSize = 0 } = drawn.words ?? {};
    // The box height is turned into pixels and must exceed two font sizes, so a box measured for
    // one line fails. Missing values fall back to 0 and fail too.
    expect(height * 1080).toBeGreaterThan(2 * fontSize);
  });

  it('begin at the right in a language that is read from there', () => {
    const { words, node } = draw({
      ...verse,
      type: 'quote',
      words: '«الرجاء ليس أمنية، بل يد لا تتركك أبدًا.»',
    });
    expect([words?.align, node('-reference')?.align]).toEqual(['right', 'right']);
    // The right edge of the rule should meet the side margin: 1080 × 0.125 is 135 pixels. One
    // decimal of precision allows a difference of up to 0.05.
    expect((node('-rule')?.x ?? 0) + (node('-rule')?.width ?? 0)).toBeCloseTo((1080 - 135) / 1080, 1);
  });

  it('hold nobody up when a whole sermon is pasted', () => {
    // This makes nearly 30,000 characters. No duration is asserted, so a slow layout shows up only
    // through the runner's own time limit.
    const { template } = draw({ ...verse, words: `${VERSE} `.repeat(400) });
    expect(howWordsFit(template.geometry)).toBe('tooMany');
  });

  it('stand in the middle when a side cannot hold them', () => {
    const beside = { ...verse, words: 'Do not be anxious.', side: 'right' } as const;
    expect(draw(beside).words?.align).toBe('right');
    // A side column on a square may be 583 pixels wide, and two steps of text scale raise the
    // starting size from 76 to 95.
    expect(draw({ ...beside, look: 'modern', textScale: 2 }).words?.align).toBe('center');
  });

  it('follow a drag no further than they can be seen', () => {
    const words = 'Do not be anxious.';
    // The point is the middle of the box, so the top right corner would put parts of it outside.
    // It is held 40 pixels from both edges.
    const placed = draw({ ...verse, words, placement: { words, at: { x: 1, y: 0 } } }).words;
    expect(placed?.y).toBeCloseTo(40 / 1080);
    expect((placed?.x ?? 0) + (placed?.width ?? 0)).toBeCloseTo(1040 / 1080);
  });
});

test("a song's title stands bold among lighter words, and a mark ends with its line", () => {
  const song = {
    type: 'song',
    size: 'square',
    reference: '',
    words: 'Still singing “Great Is Thy Faithfulness” today?',
    boldTitle: 'Great is thy faithfulness',
  } as const;
  const { words, node, template } = draw(song);
  expect(words?.fontWeight).toBe('500');
  // The asterisks around the title come from the layout and not from the writer, so reading the
  // text back drops them.
  expect(wordsTypedOver(template, `${words?.text} Yes`)).toBe(`${song.words} Yes`);
  // Bold marks must open and close within one line, so a title set over several lines is gathered
  // piece by piece. The dots in the pattern accept a plain or a no-break space.
  expect(
    words?.text
      ?.match(/\*\*[^*\n]+\*\*/g)
      ?.join(' ')
      .replace(/[*\u200B]/g, ''),
  ).toMatch(/^Great.Is.Thy.Faithfulness$/);
  // An empty reference gives a song no box for it, whereas other types keep the box and demand a
  // text.
  expect(node('-reference')).toBeUndefined();
  expect(draw({ ...song, boldTitle: 'Amazing Grace' }).words?.text).not.toContain('*');
});

test('what somebody made bold stays so on each of its lines, and is read back as it was', () => {
  const words = 'Come to me, **all you who are weary and burdened**, and\nrest';
  const drawn = draw({ ...verse, words });
  expect(drawn.words?.text).toMatch(/\*\*all[^*\n]+\*\*\n\*\*[^*\n]+burdened\*\*/);
  expect(wordsTypedOver(drawn.template, drawn.words?.text ?? '')).toBe(words);
  // The layout's mark counts anywhere in its line, since typing can push it away from the end. The
  // first break therefore becomes a space, while the one after "all" has no mark and stays.
  expect(wordsTypedOver(drawn.template, 'Rest\u200B now,\nall\nof you\u200B')).toBe('Rest now, all\nof you');
});

test('a sermon title too long for the line under the words ends at a word', () => {
  const title = 'Learning to Trust the Shepherd: Psalm Twenty-Three in the Valley and at the Table';
  const lineOf = (reference: string) =>
    draw({ ...verse, look: 'modern', reference }).node('-reference')?.text;
  expect(lineOf(title)).toBe(title);
  expect(lineOf(`${title}, ${title}`)).toMatch(/^Learning.* Table, Learning( \S+)*\w…$/);
  // Without spaces there is no word to end at, so the 200 characters are cut between two of them.
  expect(lineOf('盼望不是一个愿望'.repeat(25))).toMatch(/^盼望.{40,80}…$/);
});

test('a box that gets no text is an error that names it', () => {
  expect(() => draw({ ...verse, reference: ' ' })).toThrow('Post picture has no reference');
  expect(() => draw({ ...verse, churchNameLine: true })).toThrow('Post picture has no churchName');
});

test('a logo pushes the words away from its corner, and a footer stops short of it', () => {
  const logo = { src: 'logo.png', corner: 'top-left' } as const;
  const above = draw({ ...verse, words: 'Rest.', position: 'top', logo });
  // The top margin is 108 pixels, and the other 120 are kept free for the logo. The footer below
  // gives up the same 120 from its right edge at 945.
  expect(above.words?.y).toBeCloseTo((108 + 96 + 24) / 1080);

  const below = draw({
    ...verse,
    words: 'Rest.',
    position: 'bottom',
    logo: { ...logo, corner: 'bottom-right' },
  });
  const { x = 0, width = 0 } = below.node('-reference') ?? {};
  expect(x + width).toBeLessThanOrEqual((945 - 120) / 1080 + 1e-9);
});

test('points stand numbered under the words, and a story says where its words are from', () => {
  const { node, words } = draw({
    ...{ type: 'takeaway', size: 'story', frame: 'point', words: 'Carry this', reference: 'March 1' },
    points: ['Rest', 'Ask'],
  });
  expect(node('-points')).toMatchObject({ text: '1. Rest\n\n2. Ask', align: 'left' });
  expect(node('-label')?.text).toBe("From Sunday's message");
  expect(node('-label')?.y).toBeLessThan(words?.y ?? 0);
  // The fallbacks of 0 and 1 lie at the edges of the picture, so a missing words box cannot
  // satisfy either comparison.
  expect(node('-points')?.y).toBeGreaterThan(words?.y ?? 1);
});

describe('the shade', () => {
  const over = (luminance: number, input: Partial<PostTemplateInput> = {}) =>
    draw({ ...verse, words: 'Rest.', background: { src: 'sky.jpg', luma: evenMap(luminance) }, ...input });
  // Two cells side by side, a bright left and a dark right: neither dark nor white words suit
  // both.
  const uneven = { cols: 2, rows: 1, mean: [0.9, 0.2], p90: [1, 0.9], p10: [0.1, 0] };

  it('is as light as the photo allows', () => {
    const dark = over(0.02);
    expect(dark.node('-lift-0')).toMatchObject({ opacity: 0.12 });
    expect(dark.words?.fill).toBe('#FFFFFF');
    // Without a photo there is nothing to even out, so no lift is drawn.
    expect(draw(verse).nodes.some(({ id }) => id.includes('-lift-'))).toBe(false);
  });

  it('gives way to dark words on a bright, even photo only', () => {
    expect(over(0.9).words).toMatchObject({ fill: '#1F1F1F', shadow: { color: '#FFFFFF' } });
    expect(over(0, { background: { src: '', luma: uneven } }).words?.fill).toBe('#FFFFFF');
  });

  it('is what the church chose, readable or not', () => {
    const custom = over(0.02, { lift: { kind: 'custom', amount: 50 } });
    expect(custom.node('-lift-0')?.opacity).toBe(0.35);
    expect(custom.words?.shadow).toMatchObject({ opacity: 0.275, radius: 23 });
    expect(custom.lift).toEqual({ amount: 50, isReadable: true });

    // Readability is reported and not enforced: the choice of no shade stands, and the result says
    // that the words are hard to read.
    const none = over(0, { background: { src: '', luma: uneven }, lift: { kind: 'none' } });
    expect(none.lift).toEqual({ amount: 0, isReadable: false });
    expect(none.node('-lift-0')).toBeUndefined();
  });

  it('covers the whole picture when the words do', () => {
    // Three verses fill so much of a story that one shade over the picture replaces the patches
    // behind the words.
    const long = over(0.3, { size: 'story', words: `${VERSE} ${VERSE} ${VERSE}` });
    expect(long.node('-shade')?.opacity).toBeGreaterThan(0);
    expect(long.node('-lift-0')).toBeUndefined();
  });

  it('is white behind charcoal words, also without a photo', () => {
    const { words, nodes } = draw({ ...verse, words: 'Rest.', wordsColour: 'charcoal' });
    expect(words?.fill).toBe('#1F1F1F');
    // Either kind of shade will do, and its white may be written as colour channels or as hex.
    expect(nodes.find(({ id }) => /-(lift-0|shade)$/.test(id))?.fill).toMatch(/255,255,255|#FFFFFF/);
  });
});
