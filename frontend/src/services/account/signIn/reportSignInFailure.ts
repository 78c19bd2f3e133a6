import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import type { SignInErrorCode } from './signInErrors';

/** Counts why people cannot sign in, without saying who they are. */
export function reportSignInFailure(
  type: 'login_failed' | 'browser_signin_failed',
  code: SignInErrorCode,
  context: string,
): void {
  const props = { error_type: type, error_message: code, context };
  emitTelemetry({ kind: 'error_occurred', v: 1, props });
}
