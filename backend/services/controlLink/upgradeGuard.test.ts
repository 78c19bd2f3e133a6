/*
 * Runs refuseUpgrade over pairs of host header and remote address, none of them with an origin
 * header.
 */
import { expect, test } from 'vitest';
import { refuseUpgrade } from './upgradeGuard';

test.each([
  ['127.0.0.1:1', '::ffff:127.0.0.1', false, null],
  ['192.168.1.2:1', '127.0.0.1', false, 'host'],
  ['127.0.0.1:1', '192.168.1.9', false, 'remote'],
  ['booth.local:1', '192.168.1.9', true, 'host'],
  [undefined, '127.0.0.1', true, 'host'],
  ['[fe80::1]:1', '169.254.0.9', true, null],
  ['10.0.0.2', '172.31.0.9', true, null],
  ['10.0.0.2', '172.32.0.9', true, 'remote'],
])('host %s from %s, network allowed %s: %s', (host, remoteAddress, networkAllowed, refusal) => {
  expect(refuseUpgrade({ headers: { host }, socket: { remoteAddress } }, networkAllowed)).toBe(refusal);
});
