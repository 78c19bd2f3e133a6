import { createLogger } from '@backend/utils/logger';
import type { InputSource } from '@shared/autopilot/listening';
import type { RelayUplink } from '../relay/RelayUplink';
import { wakeRelay } from '../relay/relayAddress';
import type { RemoteMicSource } from './RemoteMicSource';

type Phone = RelayUplink &
  Pick<RemoteMicSource, 'start' | 'stop' | 'isActivelyStreaming' | 'refreshToken' | 'stopRemoteMic'>;

interface SourceOptions {
  /** This computer's microphone. */
  local: RelayUplink;
  /** Ends whatever session this computer's microphone has. */
  endLocalSession(): void;
  createPhone(onStatus: (status: string) => void): Phone;
  /** Also told the source in force when another was refused, for a page that shows that one already. */
  announce(source: InputSource): void;
  /** Listening has ended though the phone may still be on. */
  phoneLost(): void;
}

/** Longer than the connection takes to notice its loss, and much shorter than it goes on trying. */
const PHONE_GRACE_MS = 20_000;

const log = createLogger('SourceManager');

/** Which microphone is listened to. There is never more than one: the last is let go before the next begins. */
export class SourceManager {
  private current: InputSource = 'off';
  private phone: Phone | null = null;
  private grace?: NodeJS.Timeout;

  constructor(private readonly options: SourceOptions) {}

  get active(): InputSource {
    return this.current;
  }

  /** The way to the relay's session. */
  get uplink(): RelayUplink {
    return this.phone ?? this.options.local;
  }

  /** A phone that is being heard gives way only to `force`: that its presence is out of date is no reason. */
  switchTo(source: InputSource, force = false): void {
    if (source === this.current) return;
    if (!force && this.phone?.isActivelyStreaming()) {
      log.info('The phone is still heard, and stays the source');
      this.confirm();
      return;
    }

    this.letGo();
    this.current = source;
    if (source === 'local-mic') wakeRelay();
    if (source === 'mobile-mic') {
      const phone = this.options.createPhone((status) => this.notePhoneStatus(phone, status));
      this.phone = phone;
      phone.start();
    }
    log.info('Input source', source);
    this.confirm();
  }

  /** Announces the source in force. */
  confirm(): void {
    this.options.announce(this.current);
  }

  refreshToken(token: string | null): void {
    if (token) this.phone?.refreshToken(token);
  }

  /** Does nothing while this computer's microphone is the source. */
  stopRemoteMic(): void {
    this.phone?.stopRemoteMic();
  }

  private letGo(): void {
    this.endGrace();
    if (this.phone) this.phone.stop();
    else this.options.endLocalSession();
    this.phone = null;
  }

  /** Without its phone, listening is off. This computer's microphone never takes over unasked. */
  private notePhoneStatus(phone: Phone, status: string): void {
    if (phone !== this.phone) return;

    if (status === 'reconnecting') {
      this.grace ??= setTimeout(() => this.losePhone(), PHONE_GRACE_MS);
    } else if (status === 'active' || status === 'error') {
      this.endGrace();
      if (status === 'error') this.switchTo('off');
    } else if (status === 'lost') {
      this.losePhone();
    }
  }

  private endGrace(): void {
    clearTimeout(this.grace);
    this.grace = undefined;
  }

  private losePhone(): void {
    this.endGrace();
    this.switchTo('off');
    if (this.current === 'off') this.options.phoneLost();
  }
}
