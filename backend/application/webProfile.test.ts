/*
 * Checks that the opener policy is dropped in both cases, and that the wildcard origin replaces
 * the server's own value, despite its different letter case, just for a URL under the configured
 * prefix.
 */
import { expect, it } from 'vitest';
import { adjustResponseHeaders } from './webProfile';

it('opens only the post backgrounds to other origins', () => {
  const prefix = 'https://store.example/post-backgrounds/v1/';
  const headers = {
    'Cross-Origin-Opener-Policy': ['same-origin'],
    'access-control-allow-origin': ['https://a'],
  };

  expect(adjustResponseHeaders(`${prefix}a.json`, headers, prefix)).toEqual({
    'Access-Control-Allow-Origin': ['*'],
  });

  for (const configured of [prefix, '', undefined]) {
    expect(adjustResponseHeaders('https://store.example/private', headers, configured)).toEqual({
      'access-control-allow-origin': ['https://a'],
    });
  }
});
