/*
 * Checks where a reply is cut into bubbles, by length and by list steps, and that the cap on their
 * number drops no text.
 */
import { expect, it } from 'vitest';
import { splitIntoBubbles } from './splitIntoBubbles';

const paragraph = (length: number) => 'a'.repeat(length);
const STEPS = 'Try this:\n1. Open it.\n2. Close it.';

// Two paragraphs of 90 and 87 make 179 characters with their break, just under the 180 that allow
// a cut.
it.each([
  ['', []],
  [` ${paragraph(90)}\n\n${paragraph(87)} `, [`${paragraph(90)}\n\n${paragraph(87)}`]],
  [`${paragraph(90)}\n\n${paragraph(90)}`, [paragraph(90), paragraph(90)]],
  [STEPS, ['Try this:\n1. Open it.', '2. Close it.']],
  // What is too short to stand alone joins its neighbour.
  [`${paragraph(200)}\n\nShort`, [`${paragraph(200)}\n\nShort`]],
])('cuts %j', (reply, bubbles) => {
  expect(splitIntoBubbles(reply)).toEqual(bubbles);
});

it('shows no more than six bubbles, and loses nothing', () => {
  // Each paragraph has 61 characters and fills a bubble, so the last three end up joined in the
  // sixth.
  const reply = Array.from({ length: 8 }, (_, index) => `${index}${paragraph(60)}`).join('\n\n');
  const bubbles = splitIntoBubbles(reply);

  expect(bubbles).toHaveLength(6);
  expect(bubbles.join('\n\n')).toBe(reply);
});
