import { z } from 'zod';

// The help assistant's chat. It is a part of the web site: all paths are below its address.

export const ASSISTANT_PATH = '/api/v1/chat';

/** A page of the web site that asks whether a person is there, for a public key. A program shows it in a frame. */
export const HUMAN_CHECK_PATH = '/human-check';
/** What that page posts to the window around it. */
export const humanCheckSchema = z.object({ type: z.literal('human-check'), token: z.string().min(1) });

export const MAX_CHAT_MESSAGE_LENGTH = 2000;

/** `POST /message`. The id is also that of the message's document, and comes again as `Idempotency-Key`. */
export const chatMessageSchema = z.object({
  message: z.string().min(1).max(MAX_CHAT_MESSAGE_LENGTH),
  quick_reply: z.string().optional(),
  client_message_id: z.uuid(),
  /** The `snapshot_seq` of what the program last told of itself. */
  context_seq: z.int(),
});

/** `GET /session`: the open one, or a new one. Its messages are those since `startedAt`. */
export const chatSessionSchema = z.object({
  session: z.object({ userId: z.string(), startedAt: z.iso.datetime().optional() }),
});

export const CHAT_END_REASONS = ['escalated', 'inactivity', 'user', 'admin'] as const;

/** What a person can be asked to agree to. */
export const PROPOSAL_ACTIONS = ['invite_member', 'remove_member'] as const;

const text = z.string();
const filled = text.min(1);

/** The lines of a reply that begin with "data: ", each a JSON object. */
export const replyEventSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('message_started'), bot_message_id: filled }),
  /** The same of an older service. */
  z.object({ type: z.literal('message_start'), messageId: filled }),
  z.object({ type: z.literal('token'), content: text }),
  z.object({ type: z.literal('message_end'), full_text: text.optional() }),
  /** The person has passed for one. */
  z.object({ type: z.literal('rate_info') }),
  /** A whole message in place of a streamed one. */
  z.object({ type: z.literal('message'), text: filled, sender: text.optional() }),
  /** Takes back what was said so far. */
  z.object({ type: z.literal('retract'), replacement_text: text.optional() }),
  z.object({
    type: z.literal('action'),
    action: filled,
    target: text.optional(),
    /** What the assistant says with it, in place of the reply's own text. */
    say: text.optional(),
    params: z.record(z.string(), z.unknown()).optional(),
    /** Of a link. */
    title: text.optional(),
    url: text.optional(),
  }),
  z.object({
    type: z.literal('action_proposal'),
    proposal_id: filled,
    action: z.enum(PROPOSAL_ACTIONS),
    params: z.object({ email: filled }),
    expires_at: text.optional(),
    say: text.optional(),
  }),
  z.object({ type: z.literal('session_ended'), reason: text.optional() }),
  z.object({ type: z.literal('error'), code: text.optional(), message: text.optional() }),
]);
export type ReplyEvent = z.output<typeof replyEventSchema>;

/** The codes of an `error` that ask for a token of the human check with the next message. */
export const HUMAN_CHECK_CODES = ['TURNSTILE_REQUIRED', 'TURNSTILE_FAILED'];
export const HUMAN_CHECK_HEADER = 'X-Turnstile-Token';

/** `POST /session/end`, `/session/rate` and `/actions/confirm` or `/actions/decline`. */
export const endSessionSchema = z.object({ reason: text });
export const rateSessionSchema = z.object({ rating: z.int().min(1).max(5), feedback: text.optional() });
export const answerProposalSchema = z.object({ proposal_id: filled });

/** What a confirmed proposal has led to, in words for the person. */
export const proposalResultSchema = z.object({ message: text.optional() });
export const surveyEligibleSchema = z.object({ eligible: z.boolean() });
export const emailedTranscriptSchema = z.object({ ok: z.boolean().optional(), message: filled });
