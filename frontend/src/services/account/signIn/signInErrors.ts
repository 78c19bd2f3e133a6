/*
 * Holds the reasons why a sign-in can fail, with the words the operator reads for each. The codes
 * are the keys of the messages, so a new code cannot go without its text. `SignInError` carries
 * such a code through the sign-in, and errors of the sign-in service are translated into one.
 */
import { errorCode } from '@shared/utils/errorName';

export const SIGN_IN_MESSAGES = {
  'no-account-for-credentials': "We couldn't find an account with that email and password.",
  'wrong-password': 'That password doesn\'t match. Try again, or choose "Forgot password?"',
  'invalid-email': "That doesn't look like an email address.",
  'too-many-tries': 'Too many tries. Wait a few minutes, then try again.',
  network: "We couldn't reach Orvane. Check your internet connection and try again.",
  'not-set-up': "That account isn't set up for Orvane yet.",
  'bridge-missing': "Sign-in isn't available right now. Close Orvane and open it again.",
  'open-failed': "We couldn't open your web browser.",
  timeout: 'Sign-in took too long.',
  'code-expired': "That sign-in expired. Let's start over.",
  'browser-error': "Sign-in was stopped in your browser. Try again when you're ready.",
  'signin-failed': 'Something went wrong finishing sign-in.',
} as const;

export type SignInErrorCode = keyof typeof SIGN_IN_MESSAGES;

/** A sign-in that did not come about, with the reason as the operator is told it. */
export class SignInError extends Error {
  override name = 'SignInError';

  constructor(
    readonly code: SignInErrorCode,
    options?: ErrorOptions,
  ) {
    // The code is also the error's message, so it shows wherever only the message is logged.
    super(code, options);
  }
}

export function signInErrorFromAuthCode(error: unknown): SignInErrorCode {
  switch (errorCode(error)) {
    case 'auth/user-not-found':
    // This code does not tell whether the email or the password was wrong, so the message names
    // both.
    case 'auth/invalid-credential':
      return 'no-account-for-credentials';
    case 'auth/wrong-password':
      return 'wrong-password';
    case 'auth/invalid-email':
      return 'invalid-email';
    case 'auth/too-many-requests':
      return 'too-many-tries';
    // Any code not listed, such as "auth/user-disabled", ends here too.
    default:
      return 'network';
  }
}
