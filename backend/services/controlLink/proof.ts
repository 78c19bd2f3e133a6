/*
 * Makes random secrets and checks HMAC-SHA256 proofs over a nonce, with the SHA-256 of a token's
 * bytes as the key. Tokens, nonces and proofs are hex text, and a proof has to be in lower case to
 * match.
 */
import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

export const KEY_BYTES = 32;

/** A token or a nonce. */
export function newSecret(): string {
  return randomBytes(KEY_BYTES).toString('hex');
}

export function authKeyFromToken(token: string): Buffer {
  return createHash('sha256').update(Buffer.from(token, 'hex')).digest();
}

export function proofMatches(key: Buffer, nonce: string, proof: string): boolean {
  return equalInConstantTime(
    createHmac('sha256', key).update(Buffer.from(nonce, 'hex')).digest('hex'),
    proof,
  );
}

export function equalInConstantTime(secret: string, guess: string): boolean {
  const [secretBytes, guessBytes] = [Buffer.from(secret), Buffer.from(guess)];
  // The length is compared first because timingSafeEqual throws on unequal lengths.
  return secretBytes.length === guessBytes.length && timingSafeEqual(secretBytes, guessBytes);
}
