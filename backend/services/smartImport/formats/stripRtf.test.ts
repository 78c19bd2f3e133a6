/*
 * Feeds short RTF samples to the plain text reader and compares the whole result, covering code
 * pages, Unicode escapes, hidden or skipped groups and damaged input.
 */
import { expect, it } from 'vitest';
import { extractPlainText } from './stripRtf';

/**
 * Keeps backslashes as typed. Samples that need real control characters or bytes, such as \r\n or
 * \xc1, are ordinary strings with doubled backslashes.
 */
const rtf = String.raw;

it.each([
  ['Western escapes', rtf`{\rtf1 caf\'e9 l\'92\'e2me}`, 'café l’âme'],
  ['a double-byte code page', rtf`{\rtf1\ansi\ansicpg949 \'c1\'d6}`, '주'],
  ['raw bytes', '{\\rtf1\\ansicpg949 \xc1\xd6 주}', '주 주'],
  ['a second byte written as a letter', rtf`{\rtf1\ansicpg932 \'83e}`, 'テ'],
  [
    "a font's own alphabet",
    rtf`{\rtf1\ansicpg1252{\fonttbl\f0\fcharset129 Gothic;\f1\fcharset0 Arial;}\f0\'c1\'d6 \f1\'e9}`,
    '주 é',
  ],
  ["the default font's alphabet", rtf`{\rtf1\deff0{\fonttbl{\f0\fcharset129 Gothic;}}\'c1\'d6}`, '주'],
  ['an unknown code page', rtf`{\rtf1\ansicpg1200 \'e0}`, 'à'],
  [
    'stand-ins for Unicode, by group',
    "{\\rtf1 {\\uc0\\u8217 s}\\u8217?s {\\uc2\\u-14980\\'c1\\'d6}}",
    '’s’s 야',
  ],
  ['a surrogate pair', '{\\rtf1\\u-10179?\\u-8625?}', '🙏'],
  [
    'paragraphs, but not the line breaks of the file',
    '{\\rtf1 A\\par\\par\r\n B\\\nC\\line D\u2028E}',
    'A\n\nB\nC\nD\nE',
  ],
  ['hidden text', rtf`{\rtf1 A {\v no\par}B\v no\v0 C}`, 'A BC'],
  [
    'skipped groups',
    rtf`{\rtf1{\colortbl;;}{\*\generator x}{\field{\*\fldinst a\}b}{\fldrslt link}}}`,
    'link',
  ],
  ['symbols and spacing', rtf`{\rtf1 \{a\}\~ \tab b\_c\-d \\}`, '{a} b-cd \\'],
  ['a torn document', "{\\rtf1 A}}} \\'zz \\", 'A zz'],
  ['text that is not RTF', '  Just  text ', 'Just  text'],
])('reads %s', (_, input, expected) => {
  expect(extractPlainText(input)).toBe(expected);
});
