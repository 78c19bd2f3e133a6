import { BlockList, isIPv4 } from 'node:net';
import { networkInterfaces } from 'node:os';

const PRIVATE_RANGES = new BlockList();
PRIVATE_RANGES.addSubnet('127.0.0.0', 8);
PRIVATE_RANGES.addSubnet('10.0.0.0', 8);
PRIVATE_RANGES.addSubnet('172.16.0.0', 12);
PRIVATE_RANGES.addSubnet('192.168.0.0', 16);
PRIVATE_RANGES.addSubnet('169.254.0.0', 16);

export function toPlainIPv4(address = ''): string {
  const plain = address.replace(/^::ffff:/, '');
  return isIPv4(plain) ? plain : address;
}

export function isLoopbackIPv4(address?: string): boolean {
  const plain = toPlainIPv4(address);
  return isIPv4(plain) && plain.startsWith('127.');
}

export function isPrivateIPv4(address?: string): boolean {
  const plain = toPlainIPv4(address);
  return isIPv4(plain) && PRIVATE_RANGES.check(plain);
}

export function lanAddress(): string | null {
  const addresses = Object.values(networkInterfaces()).flatMap((entries) => entries ?? []);
  return addresses.find(({ internal, address }) => !internal && isPrivateIPv4(address))?.address ?? null;
}
