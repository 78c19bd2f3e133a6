import { getCloudAuth } from '@/services/cloud/cloudClient';
import { reportLabelledError } from '@/utils/errorReporting';
import { completeSignIn } from './completeSignIn';
import { reportSignInFailure } from './reportSignInFailure';
import { SignInError, type SignInErrorCode, signInErrorFromAuthCode } from './signInErrors';

function explain(label: string, error: unknown): SignInErrorCode {
  reportLabelledError(label, error);
  return error instanceof SignInError ? error.code : signInErrorFromAuthCode(error);
}

/** Answers why it failed, or nothing. */
export async function signInByEmail(email: string, password: string): Promise<SignInErrorCode | undefined> {
  try {
    const auth = await getCloudAuth();
    await completeSignIn(await auth.signInWithEmail(email, password));
  } catch (error) {
    const code = explain('LoginScreen.emailSignIn', error);
    reportSignInFailure('login_failed', code, 'LoginScreen');
    return code;
  }
}

/** Has the sign-in service send a link by which the password can be set anew. Answers why it failed, or nothing. */
export async function sendPasswordReset(email: string): Promise<SignInErrorCode | undefined> {
  try {
    const auth = await getCloudAuth();
    await auth.sendPasswordReset(email.trim());
  } catch (error) {
    return explain('LoginScreen.forgotPassword', error);
  }
}
