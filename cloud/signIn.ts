import { z } from 'zod';

// Signing a computer in from a browser or a phone. The computer makes up a secret, the verifier, and first shows only
// its SHA-256 hash, the challenge, both as unpadded base64url. Whoever brings the verifier later is that computer.

const text = z.string().min(1);

/** `POST /api/auth/desktop/exchange`, and the same of a phone link's code. */
export const codeExchangeSchema = z.object({ code: text, verifier: text });

/** What a code is good for: the sign-in service's token for the person who approved this computer. */
export const customTokenSchema = z.object({ customToken: text });

/** `POST /api/auth/desktop/link/start` */
export const phoneLinkStartSchema = z.object({
  challenge: text,
  platform: text,
  appVersion: text,
  /** What the phone calls this computer when it asks whether to approve it. */
  deviceLabel: text.optional(),
});

export const phoneLinkSchema = z.object({
  code: text,
  /** The code as a person reads and types it. */
  codeDisplay: text,
  qrPayload: text,
});

export const PHONE_LINK_LIFETIME_MS = 10 * 60_000;

/** The pages at which the web site lets the program sign a browser in. */
export const HANDOFF_PAGES = [
  '/dashboard',
  '/account',
  '/account/advanced',
  '/library/duplicates',
  '/social-accounts',
] as const;

/** `POST /api/auth/web-handoff`: a way for the browser to be signed in as the program is, at this page of the site. */
export const webHandoffStartSchema = z.object({ next: z.string().startsWith('/') });
export const webHandoffSchema = z.object({ code: text });
