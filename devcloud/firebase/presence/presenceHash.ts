import { createHash } from 'node:crypto';
import type { PresenceValue } from '../../state/PresenceTree';

const digest = (text: string) => createHash('sha1').update(text, 'utf8').digest('base64');

function textOf(value: string | number | boolean): string {
  if (typeof value !== 'number') return `${typeof value}:${value}`;

  const bytes = Buffer.alloc(8);
  bytes.writeDoubleBE(value);
  return `number:${bytes.toString('hex')}`;
}

/** By which a transaction says on what it rests. Empty for nothing, which an empty record is too. */
export function presenceHash(value: PresenceValue): string {
  if (value === null) return '';
  if (typeof value !== 'object') return digest(textOf(value));

  // A record lists the keys that are numbers first, by themselves, as the protocol has it.
  const sorted = Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1)));
  const children = Object.entries(sorted).map(([key, child]) => [key, presenceHash(child)]);
  const text = children.flatMap(([key, hash]) => (hash ? `:${key}:${hash}` : [])).join('');
  return text && digest(text);
}
