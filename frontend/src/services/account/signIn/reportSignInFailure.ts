import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import type { PhoneLinkFailure } from './phoneLink';
import type { SignInErrorCode } from './signInErrors';

/** Counts why people cannot sign in, without saying who they are. */
export function reportSignInFailure(
  type: 'login_failed' | 'browser_signin_failed' | 'phone_link_failed',
  code: SignInErrorCode | PhoneLinkFailure,
  context: string,
): void {
  const props = { error_type: type, error_message: code, context };
  emitTelemetry({ kind: 'error_occurred', v: 1, props });
}
