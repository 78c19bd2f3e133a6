/*
 * Checks how colours in SVG markup are replaced, mapped to gradients and extracted, and how the
 * markup travels in a data URL. The cases compare whole strings where they can, so a change to
 * spacing or quotes shows up too.
 */
import { describe, expect, test, vi } from 'vitest';
import { applySvgColorMapExtended, extractSvgColors, replaceSvgColor } from './svgColorUtils';
import { svgFromDataUrl, svgToDataUrl } from './svgDataUrl';

describe('replacing a colour', () => {
  // Null means the markup comes back unchanged: `#fff` in `url()` or `href` is an id, and `white`
  // between tags is text, not paint.
  test.each([
    ['<a fill="#fff" stroke="#FFFFFF"/>', '<a fill="#123456" stroke="#123456"/>'],
    [
      '<a fill = \'White\' style="stroke:rgb(255, 255, 255)"/>',
      '<a fill = \'#123456\' style="stroke:#123456"/>',
    ],
    ['<a fill="#FFF8E7" stroke="whitesmoke"/>', null],
    ['<a fill="url(#fff)" href="#fff">white</a>', null],
  ])('white in %s', (svg, expected) => {
    expect(replaceSvgColor(svg, '#FFFFFF', '#123456')).toBe(expected ?? svg);
  });

  test('a replacement cannot add markup', () => {
    // The replacement goes in through a function, so `$&` is not expanded to the matched `red`.
    expect(replaceSvgColor('<a fill="red"/>', 'red', '"/><script>$&</script>')).not.toMatch(/<script|red/);
  });
});

describe('applying a colour map', () => {
  test('each entry sees the result of the one before, and unknown values are reported', () => {
    const onSkipped = vi.fn();
    // `#f00` first becomes `#0000FF`, which the `blue` entry then turns `green`. The `black`
    // object does not pass as a gradient, so it is skipped.
    const map = { red: '#0000FF', blue: 'green', black: { type: 'linear', stops: [{}] } };

    expect(applySvgColorMapExtended('<svg><a fill="#f00"/></svg>', map, onSkipped)).toBe(
      '<svg><a fill="green"/></svg>',
    );
    expect(onSkipped).toHaveBeenCalledWith([{ original: 'black', kind: 'object' }]);
  });

  test.each(['<svg><a fill="#f00"/></svg>', '<svg><defs><b/></defs><a style="fill:red"/></svg>'])(
    'a gradient is defined once and referred to in %s',
    (svg) => {
      const gradient = { type: 'linear', direction: 'to-left', startColor: 'red', endColor: 'transparent' };
      const result = applySvgColorMapExtended(svg, { '#FF0000': gradient });
      // The id is generated anew for each gradient, so it is read from the result.
      const id = /<linearGradient id="([^"]+)" x1="100%" y1="0%" x2="0%"/.exec(result)?.[1];

      expect(result).toContain(`url(#${id})`);
      expect(result).toContain('stop-color="rgba(0,0,0,0)"/></linearGradient></defs>');
      // One input has a `<defs>` already and one has none; both must end with exactly one.
      expect(result.match(/<defs>/g)).toHaveLength(1);
    },
  );
});

test('extracts the colours in use, most used first', () => {
  const svg = `<a fill="#fff"/><a fill="#fff" stroke="white"/><a style="fill:#FF0000"/>
    <a fill="url(#g)" stroke="None"/><stop stop-color="rgb(0, 0, 255)"/>`;

  // `#fff` and `white` share a hex value, so they form one entry under the form met first. `None`
  // and `url(#g)` are no colours.
  expect(extractSvgColors(svg)).toEqual([
    { original: '#fff', hex: '#FFFFFF', count: 3 },
    { original: '#FF0000', hex: '#FF0000', count: 2 },
    { original: 'rgb(0, 0, 255)', hex: '#0000FF', count: 1 },
  ]);
});

test('data URLs carry any text and refuse what they cannot read', () => {
  const svg = `<svg a='é' b="#"/>`;

  expect(svgFromDataUrl(svgToDataUrl(svg))).toBe(svg);
  // UTF-8 stores `é` in two bytes, so reading the bytes one by one as characters would garble it.
  expect(svgFromDataUrl('data:image/svg+xml;base64,PMOpPg==')).toBe('<é>');
  // A percent escape that is cut short gives null, not an exception.
  expect(svgFromDataUrl('data:image/svg+xml,%E0%A4%A')).toBeNull();
  expect(svgFromDataUrl('data:image/svg+xml;charset=utf-8,<svg/>')).toBeNull();
});
