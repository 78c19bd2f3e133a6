/*
 * Carries encoded messages between the page and the host. Text goes straight through the pipe,
 * while a Blob is first posted as a parcel and its ticket goes in its place; arriving tickets are
 * exchanged for their bytes before decoding. Each direction has its own queue, because a parcel
 * takes longer than a text sent after it.
 */
import { decode, encode } from './codec';
import {
  type HostMessage,
  isTicket,
  PARCEL_PATH,
  type PageMessage,
  RECEIVE_GLOBAL,
  SEND_BINDING,
} from './wire';

/** Hands values on in the order given. One that is ready goes at once, unless it would overtake another. */
function inOrder<Value>(handOn: (value: Value) => void) {
  let last: Promise<void> | null = null;

  return (value: Value | Promise<Value>): Promise<void> => {
    if (!last && !(value instanceof Promise)) return Promise.resolve(handOn(value));

    // While parcel A is under way, text B waits here until A has settled. A failed A does not hold
    // B up.
    const settled = Promise.allSettled([last, value]);
    const handedOn = settled.then(() => value).then(handOn);
    const done = () => {
      if (last === turn) last = null;
    };
    // The caller sees a failure through `handedOn`; `turn` swallows it, so the queue goes on.
    const turn: Promise<void> = handedOn.then(done, done);
    last = turn;
    return handedOn;
  };
}

async function parcelRequest(ticket: string, init?: RequestInit): Promise<Response> {
  const response = await fetch(PARCEL_PATH + ticket, { ...init, priority: 'high' });
  if (!response.ok) throw new Error(`A message was lost between the processes (${response.status})`);
  return response;
}

const deposit = async (body: Blob) => (await parcelRequest('', { method: 'POST', body })).text();
const claim = async (ticket: string) => (await parcelRequest(ticket)).bytes();

/** Answers the function that sends to the host. */
export function openTransport(
  onMessage: (message: HostMessage) => void,
): (message: PageMessage) => Promise<void> {
  const deliver = inOrder<string | Uint8Array>((encoded) => onMessage(decode(encoded) as HostMessage));
  const send = inOrder<string>((text) => Reflect.get(globalThis, SEND_BINDING)(text));

  const receive = (text: string) => void deliver(isTicket(text) ? claim(text) : text);
  Object.defineProperty(globalThis, RECEIVE_GLOBAL, { value: receive });

  return (message) => {
    const encoded = encode(message);
    return send(typeof encoded === 'string' ? encoded : deposit(encoded));
  };
}
