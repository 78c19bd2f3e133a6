/*
 * Signs this computer in by way of a phone. It sends a challenge and gets a code to show, then
 * polls with that code and the secret verifier until the phone has approved, the code has run out
 * or too much has failed. The approving answer carries the token that `signInWithTokenOf` signs in
 * with. Failures reach the caller as a `PhoneLinkError`, whose kind picks the message, while an
 * abort rejects with the signal's own reason.
 */
import { PHONE_LINK_LIFETIME_MS, phoneLinkSchema } from '@cloud/signIn';
import { sleep } from '@shared/utils/sleep';
import type { CloudUser } from '@/services/cloud/CloudAuth';
import { getAppVersion } from '@/services/updates/appVersion';
import { createRendererLogger } from '@/utils/logger';
import { postAnonymously } from '../webApi';
import { signInWithTokenOf } from './exchangeCode';
import { SignInError } from './signInErrors';
import { challengeOf, randomSecret } from './verifier';

const FAST_POLL_MS = 2000;
const SLOW_POLL_MS = 5000;
/** Who has not typed the code by now is looking for the phone. */
const FAST_POLLING_FOR_MS = 60_000;
const BUSY_WAIT_MS = 10_000;
/**
 * Counted in a row: when nothing gets through from the start, the fifth poll ends it after about
 * ten seconds of waiting.
 */
const MAX_FAILURES = 5;

export const PHONE_LINK_MESSAGES = {
  'start-failed': "We couldn't get a code. Check your internet connection and try again.",
  unavailable: "Signing in with your phone isn't available right now. Go back and choose another way.",
  expired: 'That code has expired.',
  'exchange-failed': "We couldn't finish signing in. Get a new code and try again.",
  'signin-failed': 'Something went wrong finishing sign-in.',
} as const;

export type PhoneLinkFailure = keyof typeof PHONE_LINK_MESSAGES;

export class PhoneLinkError extends Error {
  override name = 'PhoneLinkError';

  constructor(
    readonly kind: PhoneLinkFailure,
    options?: ErrorOptions,
  ) {
    super(kind, options);
  }
}

interface PhoneLink {
  /** To be typed into the phone. */
  codeDisplay: string;
  /** Waits for the phone to approve this computer. */
  signIn(onApproved: () => void): Promise<CloudUser>;
}

const logger = createRendererLogger('PhoneLink');

async function describeComputer() {
  // The label is optional: if it fails or is empty, the field is left out of the request.
  const deviceLabel = await window.appAPI.system.getDeviceLabel().catch(() => '');

  return {
    platform: window.appAPI.platform ?? 'unknown',
    appVersion: (await getAppVersion()) ?? 'unknown',
    ...(deviceLabel && { deviceLabel }),
  };
}

/** Gets a code by which a phone that is signed in can approve this computer. Aborting ends everything about it. */
export async function startPhoneLink(signal: AbortSignal): Promise<PhoneLink> {
  // Stays in memory here until the polling. The start request carries its challenge alone, which
  // ties the code to this computer.
  const verifier = randomSecret(32);
  const body = { challenge: await challengeOf(verifier), ...(await describeComputer()) };

  const answer = await postAnonymously('/api/auth/desktop/link/start', body, signal).catch((error) => {
    throw new PhoneLinkError('start-failed', { cause: error });
  });
  if (!answer.ok) throw new PhoneLinkError(answer.status === 503 ? 'unavailable' : 'start-failed');

  const link = phoneLinkSchema.safeParse(await answer.json().catch(() => null));
  if (!link.success) throw new PhoneLinkError('start-failed', { cause: link.error });
  logger.info('Phone link started');

  return {
    codeDisplay: link.data.codeDisplay,
    signIn: (onApproved) => pollForApproval({ code: link.data.code, verifier }, signal, onApproved),
  };
}

/** What one question to the service came to. */
type PollAnswer =
  { status: 'approved'; answer: Response } | { status: 'pending' | 'busy' | 'failed' | 'refused' };

/**
 * Sorts an answer by what the polling should do next. A 5xx or a lost connection may pass and is
 * "failed"; any other status that is not ok, such as 404, is "refused" and final.
 */
async function ask(body: object, signal: AbortSignal): Promise<PollAnswer> {
  try {
    const answer = await postAnonymously('/api/auth/desktop/link/exchange', body, signal);
    if (answer.status === 202) return { status: 'pending' };
    if (answer.status === 429) return { status: 'busy' };
    if (answer.status >= 500) return { status: 'failed' };
    return answer.ok ? { status: 'approved', answer } : { status: 'refused' };
  } catch (error) {
    // An abort also makes the request reject. It has to leave here as an abort, or it would be
    // counted as a failure.
    signal.throwIfAborted();
    logger.debug('Phone link poll did not reach the service', error);
    return { status: 'failed' };
  }
}

async function pollForApproval(
  body: { code: string; verifier: string },
  signal: AbortSignal,
  onApproved: () => void,
): Promise<CloudUser> {
  const startedAt = Date.now();
  const elapsed = () => Date.now() - startedAt;
  let failures = 0;
  let wait = FAST_POLL_MS;

  while (true) {
    // The sleep does not hear the signal, so an abort during it takes effect when it ends, after
    // ten seconds at most.
    await sleep(wait);
    signal.throwIfAborted();

    const poll = await ask(body, signal);
    if (poll.status === 'approved') {
      onApproved();
      return signIn(poll.answer);
    }

    // A busy answer leaves the count as it is: neither a failure nor a sign that the service is
    // well.
    if (poll.status === 'pending') failures = 0;
    if (poll.status === 'failed') failures += 1;
    if (failures >= MAX_FAILURES) throw new PhoneLinkError('exchange-failed');
    // Comes before the check for a refusal, so a code refused after its lifetime is told as
    // expired.
    if (elapsed() >= PHONE_LINK_LIFETIME_MS) throw new PhoneLinkError('expired');
    if (poll.status === 'refused') throw new PhoneLinkError('exchange-failed');

    // The longer wait holds for one round; the next answer that is not busy brings back the usual
    // pace.
    if (poll.status === 'busy') wait = BUSY_WAIT_MS;
    else wait = elapsed() < FAST_POLLING_FOR_MS ? FAST_POLL_MS : SLOW_POLL_MS;
  }
}

async function signIn(answer: Response): Promise<CloudUser> {
  try {
    return await signInWithTokenOf(answer);
  } catch (error) {
    // "network" from the exchange means that the token could not be read, so a new code may help.
    // Anything else failed while signing in.
    const isUnreadable = error instanceof SignInError && error.code === 'network';
    throw new PhoneLinkError(isUnreadable ? 'exchange-failed' : 'signin-failed', { cause: error });
  }
}
