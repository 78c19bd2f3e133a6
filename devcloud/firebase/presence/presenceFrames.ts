import { z } from 'zod';
import type { PresenceValue } from '../../state/PresenceTree';

const path = z.string().transform((text) => text.replace(/^\/+/, ''));
const value: z.ZodType<PresenceValue> = z.lazy(() =>
  z.union([z.null(), z.boolean(), z.number(), z.string(), z.record(z.string(), value)]),
);

const at = z.object({ p: path });
const atWithValue = z.object({ p: path, d: value });

/** One request of a page. The letters are the protocol's. */
const request = z.discriminatedUnion('a', [
  z.object({ r: z.number(), a: z.literal('s') }),
  z.object({ r: z.number(), a: z.literal('auth'), b: z.object({ cred: z.string() }) }),
  z.object({ r: z.number(), a: z.literal('unauth') }),
  /** Listen, and listen no more. */
  z.object({ r: z.number(), a: z.literal('q'), b: at }),
  z.object({ r: z.number(), a: z.literal('n'), b: at }),
  /** Put in place of what is there, for a transaction only while that has this hash, and merge into it. */
  z.object({ r: z.number(), a: z.literal('p'), b: atWithValue.extend({ h: z.string().optional() }) }),
  z.object({ r: z.number(), a: z.literal('m'), b: z.object({ p: path, d: z.record(z.string(), value) }) }),
  /** Put once the connection is gone, and forget about that. */
  z.object({ r: z.number(), a: z.literal('o'), b: atWithValue }),
  z.object({ r: z.number(), a: z.literal('oc'), b: at }),
]);

export type PresenceRequest = z.output<typeof request>;

export const presenceFrame = z.discriminatedUnion('t', [
  z.object({ t: z.literal('d'), d: request }),
  z.object({ t: z.literal('c'), d: z.object({ t: z.literal('p') }) }),
]);
