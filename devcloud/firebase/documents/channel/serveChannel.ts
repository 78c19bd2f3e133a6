import { randomUUID } from 'node:crypto';
import type { Answer } from '../../../frame/answers';
import type { ServiceFrame } from '../../../frame/ServiceFrame';
import type { CloudState } from '../../../state/CloudState';
import { callerOf } from '../caller';
import { Channel, type ChannelStream } from './Channel';

export type OpenStream = (
  state: CloudState,
  uid: string | null,
  send: (message: unknown) => void,
) => ChannelStream;

const PROTOCOL_VERSION = 8;
const KEEP_ALIVE_MS = 30_000;

/** A page that is told this opens a new channel at once; after a cut connection that takes it half a minute. */
const UNKNOWN_CHANNEL: Answer = { status: 400, bytes: 'Error: Unknown SID' };

/** To a post, that its page's poll is waiting here and that nothing is overdue. */
const RECEIVED = frame([1, 0, 0]);

/** The length in front counts characters, so each must be one byte. */
function frame(content: unknown): Answer {
  const text = JSON.stringify(content).replace(
    /[\u0080-\uffff]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
  return { bytes: `${text.length}\n${text}` };
}

/** Answers pages that open this stream of the document store in its long-polling form. */
export function serveChannel(cloud: ServiceFrame, name: 'Listen' | 'Write', openStream: OpenStream): void {
  const path = `/google.firestore.v1.Firestore/${name}/channel` as const;
  const channels = new Map<string, Channel>();

  function open(form: URLSearchParams): Answer {
    const id = randomUUID();
    const channel = new Channel(() => channels.delete(id));
    channels.set(id, channel);

    channel.stayOpen();
    channel.open(() => {
      const uid = callerOf(cloud.state.accounts, form.get('headers') ?? '');
      return openStream(cloud.state, uid, (message) => channel.outbox.push(message));
    });
    channel.receive(form);
    return frame([[0, ['c', id, '', PROTOCOL_VERSION, 12, KEEP_ALIVE_MS]]]);
  }

  cloud.answerWhileAway(path, UNKNOWN_CHANNEL);

  cloud.route(`POST ${path}`, ({ url, bytes }) => {
    const form = new URLSearchParams(bytes.toString());
    const id = url.searchParams.get('SID');
    if (id === null) return open(form);

    const channel = channels.get(id);
    if (!channel) return UNKNOWN_CHANNEL;
    if (url.searchParams.get('TYPE') === 'terminate') {
      channel.close();
      return {};
    }

    channel.stayOpen();
    channel.receive(form);
    return RECEIVED;
  });

  cloud.route(`GET ${path}`, async ({ url }) => {
    const channel = channels.get(url.searchParams.get('SID') ?? '');
    if (!channel) return UNKNOWN_CHANNEL;

    channel.stayOpen();
    return frame(await channel.outbox.take(Number(url.searchParams.get('AID'))));
  });
}
