/*
 * Keeps a church's consent and choices for its posts in a state object that is replaced, not
 * altered, at each change. Requests go through change, which checks them and writes by way of
 * #set, and #set renews updatedAt even when it is given nothing else. Pausing is kept apart from
 * being switched on, so either can change without the other.
 */
import {
  POSTS_TERMS_VERSION,
  type PostsSettingsChange,
  type postsOptionsChangeSchema,
} from '@cloud/sundayPosts';
import type { z } from 'zod';
import { Refusal } from '../frame/answers';

type Options = z.output<typeof postsOptionsChangeSchema>;

function isTimeZone(timeZone: string): boolean {
  try {
    // Intl.DateTimeFormat throws a RangeError for a zone it does not know, so 'Mars/Hill' ends in
    // the catch.
    return Boolean(new Intl.DateTimeFormat('en-US', { timeZone }));
  } catch {
    return false;
  }
}

interface State {
  enabled: boolean;
  speakerConfirmed: boolean;
  enabledAt: string | null;
  timeZone: string | null;
  updatedAt: string | null;
  promptVersion: string | null;
  pausedAt: string | null;
  pastServices: { allowed: boolean; allowedAt: string | null; promptVersion: string } | null;
}

/** What one church has agreed to and chosen for its posts. */
export class PostsSettings {
  readonly #now: () => number;
  #state: State = {
    enabled: false,
    speakerConfirmed: false,
    enabledAt: null,
    timeZone: null,
    updatedAt: null,
    promptVersion: null,
    pausedAt: null,
    pastServices: null,
  };
  #options: Options = { emailReminders: true };

  constructor(now: () => number) {
    this.#now = now;
  }

  get isOn(): boolean {
    return this.#state.enabled;
  }

  get isPaused(): boolean {
    return this.#state.pausedAt !== null;
  }

  shown(): object {
    return { ...this.#state, options: this.#options };
  }

  change({ promptVersion, timeZone, pastServicesAllowed, ...change }: PostsSettingsChange): void {
    const zone = timeZone ?? this.#state.timeZone;
    if (timeZone && !isTimeZone(timeZone)) throw new Refusal(422, 'INVALID_TIME_ZONE');

    if (change.enabled) {
      const hasAgreed = change.termsAgreed && change.speakerConfirmed;
      // Both agreements are needed unless this prompt version was agreed to before. At first the
      // kept version is null, so '1' alone is refused; once '1' is kept, it is enough by itself.
      if (!hasAgreed && promptVersion !== this.#state.promptVersion) throw new Refusal(422, 'TERMS_REQUIRED');
      if (!zone) throw new Refusal(422, 'TIME_ZONE_REQUIRED');
      // Turning on what is already on keeps the first enabledAt; after a time off it gets a new
      // one.
      this.#set({
        enabled: true,
        speakerConfirmed: true,
        enabledAt: this.#state.enabled ? this.#state.enabledAt : this.#time(),
        promptVersion,
      });
    }
    // Compared with false, since undefined means that the request leaves the switch alone. The
    // kept prompt version stays, so turning on again with it needs no new agreement.
    if (change.enabled === false) this.#set({ enabled: false });
    if (pastServicesAllowed !== undefined) {
      // Allowing past services needs a confirmation of its own, while taking the permission back
      // does not.
      if (pastServicesAllowed && !change.pastSpeakerConfirmed) throw new Refusal(422, 'TERMS_REQUIRED');
      const allowedAt = pastServicesAllowed ? this.#time() : null;
      this.#set({ pastServices: { allowed: pastServicesAllowed, allowedAt, promptVersion } });
    }
    this.#set({ timeZone: zone });
  }

  /** As if its owner had done so from the program. */
  turnOn(timeZone: string): void {
    this.change({
      enabled: true,
      speakerConfirmed: true,
      termsAgreed: true,
      timeZone,
      promptVersion: POSTS_TERMS_VERSION,
      appVersion: '',
      platform: 'desktop',
    });
  }

  changeOptions(change: Options): void {
    // The more part is merged separately; otherwise a change to one entry in it would drop the
    // others.
    this.#options = { ...this.#options, ...change, more: { ...this.#options.more, ...change.more } };
    this.#set({});
  }

  setPaused(isPaused: boolean): void {
    // Pausing twice keeps the first time. Null is what isPaused takes as running.
    this.#set({ pausedAt: isPaused ? (this.#state.pausedAt ?? this.#time()) : null });
  }

  #set(change: Partial<State>): void {
    this.#state = { ...this.#state, ...change, updatedAt: this.#time() };
  }

  #time(): string {
    return new Date(this.#now()).toISOString();
  }
}
