/*
 * Runs one reply holding many kinds of mark-up through `displayText` and compares it line by line.
 */
import { expect, it } from 'vitest';
import { displayText } from './displayText';

it('leaves a marked-up reply as plain text', () => {
  const reply = [
    '## Set up **your** screens',
    '> *Before* the __service__, see [the guide](https://orvane.example/help).',
    '---',
    '* Press `F1`, not ~~F2~~',
    '  - or 2 * 3 * 4 my_file_name',
    '| Key | What |',
    '|-----|:----:|',
    '| F1 | Clear |',
    '```sh',
    'ls *.txt',
    '```',
    '1. [https://orvane.example](https://orvane.example)',
  ];

  // Twelve lines become eight: the rule, the table's divider and both fences go with their line
  // breaks. Lone asterisks and underscores within words stay.
  expect(displayText(reply.join('\n')).split('\n')).toEqual([
    'Set up your screens',
    'Before the service, see the guide (https://orvane.example/help).',
    '• Press F1, not F2',
    '  - or 2 * 3 * 4 my_file_name',
    'Key | What',
    'F1 | Clear',
    'ls *.txt',
    '1. https://orvane.example',
  ]);
});
