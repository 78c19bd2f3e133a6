/*
 * Checks which addresses go through the signed-in page and which are handed to the browser
 * unchanged.
 */
import { expect, it, vi } from 'vitest';
import { openSignedInWebPage } from '@/services/account/openSignedInWebPage';
import { openAssistantLink } from './openAssistantLink';

vi.mock('@/services/account/openSignedInWebPage', () => ({ openSignedInWebPage: vi.fn() }));

// The second address fails on its query, the third on its origin, although it begins with the
// site's own address.
it.each([
  ['https://orvane.example/account', '/account'],
  ['https://orvane.example/account?next=x', null],
  ['https://orvane.example.evil.example/account', null],
  ['not an address', null],
])('opens %s signed in only when the site lets it', async (address, page) => {
  const openExternal = vi.fn(async () => ({ success: true }));
  vi.stubGlobal('appAPI', {
    cloudSettings: { websiteUrl: 'https://orvane.example' },
    shell: { openExternal },
  });
  // The module mock is shared by the rows, so calls from an earlier one must be forgotten.
  vi.mocked(openSignedInWebPage).mockClear();
  await openAssistantLink(address);

  expect(vi.mocked(openSignedInWebPage).mock.calls).toEqual(page ? [[page]] : []);
  expect(openExternal.mock.calls).toEqual(page ? [] : [[address]]);
});
