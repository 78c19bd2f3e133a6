import { z } from 'zod';
import { isRecord } from '../utils/isRecord';

// The bridge contract. An area lists its channels once, keyed by the member name that the page calls.
// The page's namespace is made from that list, and the main process's handlers are typed by it.

type ArgumentSchemas = readonly z.ZodType[];

/** A channel that the page calls. The main process checks the arguments before a handler sees them. */
export interface RequestChannel<Sent extends unknown[], Received extends unknown[], Reply> {
  readonly kind: 'invoke' | 'send';
  readonly name: string;
  readonly args: z.ZodType<Received, Sent>;
  /** Never set: it only carries the type. */
  readonly reply?: Reply;
}

/** A channel on which the main process tells pages something. */
export interface PushChannel<Payload> {
  readonly kind: 'push';
  readonly name: string;
  /** Never set: it only carries the type. */
  readonly payload?: Payload;
}

type Tuple<Schemas extends ArgumentSchemas> = z.ZodTuple<Schemas, null>;

type ChannelOf<Kind, Schemas extends ArgumentSchemas, Reply> = RequestChannel<
  z.input<Tuple<Schemas>>,
  z.output<Tuple<Schemas>>,
  Reply
> & { readonly kind: Kind };

/** A request with an answer: `invoke('song:get', z.string()).returns<Song | null>()`. */
export function invoke<const Schemas extends ArgumentSchemas>(name: string, ...schemas: Schemas) {
  return {
    returns: <Reply = void>(): ChannelOf<'invoke', Schemas, Reply> => ({
      kind: 'invoke',
      name,
      args: tupleOf(schemas),
    }),
  };
}

/** A one-way message from the page. */
export function send<const Schemas extends ArgumentSchemas>(
  name: string,
  ...schemas: Schemas
): ChannelOf<'send', Schemas, void> {
  return { kind: 'send', name, args: tupleOf(schemas) };
}

/** A message from the main process. The page's member subscribes a callback and gives the unsubscribe. */
export function push<Payload = void>(name: string): PushChannel<Payload> {
  return { kind: 'push', name };
}

/** An argument that is only checked to be a record, for documents that their own service validates. */
export function recordOf<Shape>(): z.ZodCustom<Shape, Shape> {
  return z.custom<Shape>(isRecord, 'Expected a record');
}

/** Refuses with a fixed message, since the problem's own could name what was sent. */
export function refusing<Shape>(refusal: string, schema: z.ZodType<Shape>): z.ZodCustom<Shape, Shape> {
  return z.custom<Shape>((value) => schema.safeParse(value).success, refusal);
}

function tupleOf<Schemas extends ArgumentSchemas>(schemas: Schemas): Tuple<Schemas> {
  // `z.tuple` has no overload for a list that may be empty.
  return new z.ZodTuple({ type: 'tuple', items: schemas, rest: null }) as Tuple<Schemas>;
}

export type Success<Data = unknown> = { ok: true; success: true } & Data;
export type Failure = { ok: false; success: false; error: string };

export function isFailure(reply: unknown): reply is Failure {
  return isRecord(reply) && reply.ok === false;
}

/** For a caller that would rather catch a failure than test for it. */
export async function orThrow<Reply>(call: Promise<Reply | Failure>): Promise<Reply> {
  const reply = await call;
  if (isFailure(reply)) throw new Error(reply.error);

  return reply;
}

/** The reply of a channel whose failures come back as a record rather than a rejection. */
export type Result<Data = unknown> = Success<Data> | Failure;
