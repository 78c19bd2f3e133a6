import { expect, it } from 'vitest';
import { redactLogLines, redactLogText } from './logRedaction';

it.each([
  ['got eyJhbGc.eyJzdWIi.c2ln-_ back', 'got <redacted> back'],
  ['sent bearer  abc.def=', 'sent Bearer <redacted>'],
  ['Authorization: Basic dXNlcjpwYXNz== next', 'Authorization: <redacted> next'],
  ['{"authorization":"Basic dXNlcg==","n":1}', '{"authorization":"<redacted>","n":1}'],
  [`key AIza${'x'.repeat(35)}`, 'key <redacted>'],
  ['a?X-Goog-Signature=f00&alt=media', 'a?X-Goog-Signature=<redacted>&alt=media'],
  ['u=a%3Fx-goog-date%3D2025%26b', 'u=a%3Fx-goog-date%3D<redacted>%26b'],
  ['{"idToken": "abc", "count": 2}', '{"idToken": "<redacted>", "count": 2}'],
  [String.raw`"{\"password\":\"abc\"}"`, String.raw`"{\"password\":\"<redacted>\"}"`],
  ["password: 'my dog 2', n", "password: '<redacted>', n"],
  ['customToken=abc&X-Amz-Signature=f00', 'customToken=<redacted>&X-Amz-Signature=<redacted>'],
  [
    `Unexpected token 'h', ..."ics": "how sweet\nth"... is not valid JSON`,
    'Unexpected token in invalid JSON',
  ],
  ['from ann.lee@church.example.', 'from <email>.'],
  ['josé@iglesia.example, ?to=ann%40church.example', '<email>, ?to=<email>'],
  [String.raw`C:\Users\Ann Lee\AppData`, String.raw`C:\Users\<user>\AppData`],
  [String.raw`at C:\\Users\\Ann O'Hara\\x.db`, String.raw`at C:\\Users\\<user>\\x.db`],
  ["ENOENT: open '/media/usb/Funeral of Maria.ovmedia'", "ENOENT: open '<path>.ovmedia'"],
  ["rename '/a/Ann's 90th.PDF' -> '/b/Ann's 90th.PDF'", "rename '<path>.PDF' -> '<path>.PDF'"],
  ["could not read '/a/For Dr.Huber' again", "could not read '<path>' again"],
  [String.raw`"C:\\Users\\Ann O'Hara\\x.db"`, '"<path>.db"'],
  [
    String.raw`{"file":"\\\\nas\\Sermons\\Huber.docx","code":"EACCES"}`,
    '{"file":"<path>.docx","code":"EACCES"}',
  ],
  [String.raw`c:\users\ann lee\x \\nas\Users\Bo\x`, String.raw`c:\users\<user>\x \\nas\Users\<user>\x`],
  ['media://a/%2FUsers%2FAnn%20Lee%2Fa.jpg', 'media://a/%2FUsers%2F<user>%2Fa.jpg'],
  ['/Users/Ann Lee/Library and /home/bo/x', '/Users/<user>/Library and /home/<user>/x'],
  ['Slide 3 of 12, 40 tokens', 'Slide 3 of 12, 40 tokens'],
])('redacts %s, and changes nothing the second time', (text, redacted) => {
  expect(redactLogText(text)).toBe(redacted);
  expect(redactLogText(redacted)).toBe(redacted);
});

it('keeps the text of a live line only when its message is known', () => {
  const lines = [
    '12:00:01.5 LIVE [Live] Slide presented 3',
    '12:00:02 LIVE [AI] Heard: pray for Ann',
    'WARN [x] y',
  ];

  expect(redactLogLines(lines)).toEqual([lines[0], '12:00:02 LIVE [AI] <redacted>', lines[2]]);
});
