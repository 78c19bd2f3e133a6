/*
 * Checks which address lanAddress picks as adapters are taken away: first the wireless one, then
 * the virtual one, and null when none is left.
 */
import { expect, it, vi } from 'vitest';
import { lanAddress } from './networkAddress';

/**
 * Vitest lifts vi.mock above the imports, so the mock its factory returns has to be hoisted too.
 */
const { networkInterfaces } = vi.hoisted(() => ({ networkInterfaces: vi.fn() }));
vi.mock('node:os', () => ({ networkInterfaces }));

const LOOSE_CABLE = { Ethernet: [{ address: '169.254.83.107', internal: false }] };
const VIRTUAL = { 'vEthernet (WSL)': [{ address: '172.29.64.1', internal: false }] };
const WIRELESS = { 'Wi-Fi': [{ address: '192.168.1.23', internal: false }] };

it.each([
  [{ ...LOOSE_CABLE, ...VIRTUAL, ...WIRELESS }, '192.168.1.23'],
  [{ ...LOOSE_CABLE, ...VIRTUAL }, '172.29.64.1'],
  [LOOSE_CABLE, '169.254.83.107'],
  [{}, null],
])('of %j, others reach this computer at %s', (adapters, address) => {
  networkInterfaces.mockReturnValue(adapters);
  expect(lanAddress()).toBe(address);
});
