import { hash } from 'node:crypto';

/** The hash by which computers and the cloud compare canonical bodies: 64 lower-case digits over the UTF-8 text. */
export function sha256Hex(text: string): string {
  return hash('sha256', text);
}
