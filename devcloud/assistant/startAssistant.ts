/*
 * Serves the help chat: a program opens a session, posts messages and gets each reply as a stream
 * of server-sent events. Session and messages are kept as documents under the person's uid, so
 * that other readers see the same chat. A reply comes from a queue of planned ones or else from
 * planReply. The returned controls fill that queue, demand the human check or end a session, and
 * act through variables shared with the routes.
 */
import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import {
  ASSISTANT_PATH,
  answerProposalSchema,
  chatMessageSchema,
  endSessionSchema,
  HUMAN_CHECK_HEADER,
  HUMAN_CHECK_PATH,
  type ReplyEvent,
  rateSessionSchema,
} from '@cloud/assistant';
import { z } from 'zod';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { sitePage } from '../signIn/sitePages';
import { planReply } from './planReply';

/**
 * The pause after each event makes a reply arrive in pieces: 20 events take at least 200 ms.
 */
const TOKEN_MS = 10;
const HUMAN_TOKEN = 'a-person';

const HUMAN_CHECK_PAGE = sitePage(
  'Are you there?',
  `<button onclick="parent.postMessage({ type: 'human-check', token: '${HUMAN_TOKEN}' }, '*')">I'm a person</button>`,
);

/**
 * Further fields are let through and kept, so tests can look at the whole context that a program
 * sent.
 */
const contextSchema = z.looseObject({ client: z.literal('desktop'), snapshot_seq: z.int() });

async function stream(response: ServerResponse, events: readonly ReplyEvent[]): Promise<void> {
  for (const event of events) {
    // The empty line ends one server-sent event; without it the reader would go on waiting for the
    // rest.
    response.write(`data: ${JSON.stringify(event)}\n\n`);
    await sleep(TOKEN_MS);
  }
  response.end();
}

/** The help assistant: it answers by keyword, and keeps the chat where the program and other computers read it. */
export function startAssistant(cloud: ServiceFrame) {
  const { documents } = cloud.state;
  const contexts: z.output<typeof contextSchema>[] = [];
  /** In place of what the keywords give. */
  const planned: ReplyEvent[][] = [];
  let asksForPerson = false;

  // One session for each person: starting again after an end reuses the same path.
  const sessionPath = (uid: string) => `chat_sessions/${uid}`;
  const now = () => new Date(cloud.state.now()).toISOString();

  function addMessage(uid: string, id: string, sender: string, text: string): void {
    documents.commit({ [`${sessionPath(uid)}/messages/${id}`]: { sender, text, timestamp: now() } });
  }

  function endSession(uid: string): void {
    documents.update(sessionPath(uid), { status: 'ended' });
  }

  cloud.route(`GET ${ASSISTANT_PATH}/session`, (request) => {
    const { uid } = request.account();
    // A session that is still active is left alone, so asking twice does not move its startedAt.
    if (documents.read(sessionPath(uid)).status !== 'active') {
      documents.commit({ [sessionPath(uid)]: { status: 'active', startedAt: now() } });
    }
    return { json: { session: { userId: uid, ...documents.read(sessionPath(uid)) } } };
  });

  cloud.route(`POST ${ASSISTANT_PATH}/message`, (request) => {
    const { uid } = request.account();
    const { message, client_message_id: id } = request.read(chatMessageSchema);
    // Node gives header names in lower case, so the shared name has to be lowered before the
    // lookup.
    const isPerson = request.headers[HUMAN_CHECK_HEADER.toLowerCase()] === HUMAN_TOKEN;
    const headers = { 'Content-Type': 'text/event-stream' };
    // The refusal travels as an event inside the stream. It comes before the queue is touched and
    // the message is stored, so the same message can be sent again with the token and loses
    // nothing.
    if (asksForPerson && !isPerson) {
      const event: ReplyEvent = { type: 'error', code: 'TURNSTILE_REQUIRED' };
      return { headers, write: (response) => void stream(response, [event]) };
    }
    // One proof is enough: later messages pass without the token until askForPerson is called
    // again.
    asksForPerson = false;

    const events = planned.shift() ?? planReply(message, randomUUID(), request.url.origin);
    // A planned reply without a message_started event has no id, and is streamed without being
    // stored.
    const replyId = events.find((event) => event.type === 'message_started')?.bot_message_id;
    const text =
      events.find((event) => event.type === 'action')?.say ??
      events.find((event) => event.type === 'message_end')?.full_text;
    // The question is stored before the stream starts, and the reply below after its last event,
    // so readers of the documents see them in that order.
    addMessage(uid, id, 'user', message);
    return {
      headers,
      async write(response) {
        await stream(response, events);
        if (text && replyId) addMessage(uid, replyId, 'bot', text);
      },
    };
  });

  cloud.route(`POST ${ASSISTANT_PATH}/context`, (request) => {
    request.account();
    contexts.push(request.read(contextSchema));
    return undefined;
  });

  cloud.route(`POST ${ASSISTANT_PATH}/session/end`, (request) => {
    request.read(endSessionSchema);
    endSession(request.account().uid);
    return undefined;
  });
  cloud.route(`GET ${ASSISTANT_PATH}/session/survey-eligible`, (request) => {
    request.account();
    return { json: { eligible: true } };
  });
  cloud.route(`POST ${ASSISTANT_PATH}/session/rate`, (request) => {
    request.account();
    request.read(rateSessionSchema);
    return undefined;
  });
  cloud.route(`POST ${ASSISTANT_PATH}/transcripts/email-latest`, (request) => ({
    json: { ok: true, message: `We've sent a copy to ${request.account().email}.` },
  }));
  cloud.route(`POST ${ASSISTANT_PATH}/actions/{answer}`, (request) => {
    request.account();
    const [, email] = request.read(answerProposalSchema).proposal_id.split(':');
    return { json: { message: `${email} is on the way to your church.` } };
  });
  // The page posts its token to the window that embeds it, and the program sends it back in the
  // header of its next message.
  cloud.route(`GET ${HUMAN_CHECK_PATH}`, () => HUMAN_CHECK_PAGE);

  return {
    /** What programs told of their workspace. */
    contexts,
    /** The next message is answered with these, however odd. */
    answer: (...events: ReplyEvent[]) => void planned.push(events),
    /** The next message is refused until a person has shown that they are one. */
    askForPerson() {
      asksForPerson = true;
    },
    /** As from the person's other computer. */
    endSession,
  };
}
