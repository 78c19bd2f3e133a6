/*
 * Tells loopback and private IPv4 addresses from others, and picks this computer's own address on
 * the local network. The checks go through toPlainIPv4 first, because a dual-stack socket reports
 * an IPv4 peer in IPv6 form. Missing addresses and real IPv6 ones fail them.
 */
import { BlockList, isIPv4 } from 'node:net';
import { networkInterfaces } from 'node:os';

const PRIVATE_RANGES = new BlockList();
PRIVATE_RANGES.addSubnet('127.0.0.0', 8);
PRIVATE_RANGES.addSubnet('10.0.0.0', 8);
PRIVATE_RANGES.addSubnet('172.16.0.0', 12);
PRIVATE_RANGES.addSubnet('192.168.0.0', 16);
PRIVATE_RANGES.addSubnet('169.254.0.0', 16);

/** Networks inside this computer, of virtual machines and containers. */
const VIRTUAL_ADAPTER = /^(vEthernet|VirtualBox|VMware|vmnet|virbr|docker|br-)/i;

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

/** The address at which other devices are most likely to reach this computer. */
export function lanAddress(): string | null {
  const reachability = (name: string, address: string) => {
    // What a cable without a router gives itself.
    if (address.startsWith('169.254.')) return 0;
    return VIRTUAL_ADAPTER.test(name) ? 1 : 2;
  };
  const candidates = Object.entries(networkInterfaces()).flatMap(([name, entries = []]) =>
    entries
      .filter(({ internal, address }) => !internal && isPrivateIPv4(address))
      .map(({ address }) => ({ address, reachability: reachability(name, address) })),
  );
  // The highest rank comes first. The sort is stable, so equals keep the system's order, and an
  // empty list gives null.
  return candidates.toSorted((a, b) => b.reachability - a.reachability)[0]?.address ?? null;
}
