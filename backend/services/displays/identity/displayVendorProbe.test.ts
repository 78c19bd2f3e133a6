/*
 * Checks how raw tool output becomes maker codes, hardware ids and a mirroring answer. A fake
 * `run` returns prepared JSON, so the real parsers work without starting a system tool.
 */
import { expect, test } from 'vitest';
import { decodeEdidVendorId, detectMirroring } from './displayProbeShared';
import { WINDOWS_QUERY } from './displayProbeWindows';
import { joinHardwareIds, probeDisplays } from './displayVendorProbe';

const probe = (platform: NodeJS.Platform, output: unknown) =>
  probeDisplays({ platform, run: async () => JSON.stringify(output) });

const macScreen = (name: string, id: string, more = {}) => ({
  _name: name,
  _spdisplays_displayID: id,
  '_spdisplays_display-vendor-id': '4c2d',
  '_spdisplays_display-product-id': '0x0F9E',
  ...more,
});

// 0x0610 splits into 1, 16, 16, which is APP. 8000 lies above 0x7fff, and 4c0d splits into 19, 0,
// 13, where 0 is no letter.
test.each([
  ['0x0610', 'APP'],
  ['0', undefined],
  ['8000', undefined],
  ['4c0d', undefined],
])('the maker id %s reads %s', (hex, code) => {
  expect(decodeEdidVendorId(hex)).toBe(code);
});

test('macOS screens are joined by decimal id, then hexadecimal id, then a unique name', async () => {
  // The first "10" takes display 10, and "1f" is 31. Lobby finds 10 taken and falls back to its
  // unique name. "4280a41" must not be cut to 4280, and its name is shared, so that display gets
  // no id.
  const screens = [
    macScreen('TV', '10', { '_spdisplays_display-serial-number': '00A04E' }),
    macScreen('TV', '1f', { spdisplays_mirror: 'spdisplays_on' }),
    macScreen('Lobby', '10'),
    macScreen('TV', '4280a41'),
    'not a screen',
  ];
  const result = await probe('darwin', { SPDisplaysDataType: [{}, { spdisplays_ndrvs: screens }] });
  const displays = [10, 16, 31, 4280].map((id) => ({ id, label: id === 16 ? 'lobby' : `TV (${id})` }));

  expect(Object.fromEntries(joinHardwareIds(result.records, displays))).toEqual({
    10: 'SAM:f9e:a04e',
    31: 'SAM:f9e:0',
    16: 'SAM:f9e:0',
  });
  expect(result.vendorCodes.get('tv')).toBe('SAM');
  expect(detectMirroring(result, [])).toBe(true);
});

test('Windows monitors count only while active, and their serials are cleaned', async () => {
  const beamer = { a: true, m: 'eca', n: 'EB-2250U ', p: '0A3D', s: 'X4:K7\n\0' };
  const panel = { a: true, m: 'BOE', n: '', p: '0747', s: '000000' };
  // The text 'True' is not the boolean, so this monitor is left out of the records but still
  // teaches its maker.
  const result = await probe('win32', [beamer, panel, { a: 'True', m: 'DEL', n: 'U2719', p: '1' }]);

  expect([...joinHardwareIds(result.records, [{ id: 2, label: 'EB-2250U' }])]).toEqual([
    [2, 'ECA:a3d:x4_k7'],
  ]);
  expect(result.records.map(({ serial }) => serial)).toEqual(['x4_k7', '0']);
  expect(result.vendorCodes.get('u2719')).toBe('DEL');
  // Two active monitors against one built-in display mean mirroring; an external display alone
  // proves nothing.
  expect(detectMirroring(result, [{ internal: true }])).toBe(true);
  expect(detectMirroring(result, [{ internal: false }])).toBe(false);

  expect((await probe('win32', beamer)).activeMonitorCount).toBe(1);
  expect(WINDOWS_QUERY).not.toContain('"');
});
