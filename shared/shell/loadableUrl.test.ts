/*
 * File addresses on a server must load as an empty page, while local files and web addresses come
 * back unchanged.
 */
import { expect, it } from 'vitest';
import { toLoadableUrl } from './loadableUrl';

it.each([
  ['file://198.51.100.7/share/a.png', 'about:blank'],
  ['FILE:////server/share/a.png', 'about:blank'],
  ['file:///C:/Pictures/a.png', 'file:///C:/Pictures/a.png'],
  ['https://example.com/a.png', 'https://example.com/a.png'],
])('loads %s as %s', (address, loaded) => {
  expect(toLoadableUrl(address)).toBe(loaded);
});
