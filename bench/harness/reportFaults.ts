import { report } from './measure';

/** Prints how many there are, of which none are allowed, and then each of them. */
export function reportFaults(what: string, faults: string[]): void {
  report(what, faults.length, 'faults', { atMost: 0 });
  for (const fault of faults) console.log(`          ${fault}`);
}
