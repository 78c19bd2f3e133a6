/*
 * Signs in with an email and a password, and sends the mail for a new password from the same email
 * field. The fields, the busy state and the hint are kept here, while failures go up through
 * `onError` for the parent to show. Both paths treat a returned code as failure and an empty
 * result as success.
 */
import { type FormEvent, useState } from 'react';
import { Button, TextField } from '@/components/ui';
import { sendPasswordReset, signInByEmail } from '@/services/account/signIn/emailSignIn';
import type { SignInErrorCode } from '@/services/account/signIn/signInErrors';

const RESET_SENT = 'Check your email — we sent you a link to set a new password.';
const EMAIL_FIRST = 'Type your email above first, then choose "Forgot password?"';

interface EmailSignInFormProps {
  disabled: boolean;
  onSignedIn?(): void;
  onError(code: SignInErrorCode, retry?: () => void): void;
  onClearError(): void;
}

export function EmailSignInForm({ disabled, onSignedIn, onError, onClearError }: EmailSignInFormProps) {
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [isBusy, setBusy] = useState(false);
  const [hint, setHint] = useState<string | null>(null);

  // Earlier errors are cleared before the request, so that an old notice doesn't stand beside the
  // running attempt. Busy ends before either callback is called.
  async function submit(): Promise<void> {
    onClearError();
    setBusy(true);
    const failure = await signInByEmail(email, password);
    setBusy(false);

    // Only a network failure comes with a retry, which is this same function with the email and
    // password of the failed attempt. For other codes the parent gets no retry to offer.
    if (failure) onError(failure, failure === 'network' ? submit : undefined);
    else onSignedIn?.();
  }

  function onSubmit(event: FormEvent): void {
    event.preventDefault();
    void submit();
  }

  async function resetPassword(): Promise<void> {
    // Spaces alone count as no email: "  " brings up the hint and sends nothing.
    if (email.trim() === '') {
      setHint(EMAIL_FIRST);
      return;
    }

    setHint(null);
    const failure = await sendPasswordReset(email);
    if (failure) {
      onError(failure);
      return;
    }
    // Errors are cleared only once the mail has been sent, so a failed reset leaves its own error
    // standing.
    onClearError();
    setHint(RESET_SENT);
  }

  return (
    <form onSubmit={onSubmit} className="flex flex-col gap-3">
      <TextField
        label="Email"
        type="email"
        name="email"
        autoComplete="email"
        placeholder="you@yourchurch.org"
        data-tour="signin.email"
        value={email}
        onChange={(event) => {
          setEmail(event.target.value);
          // A hint speaks about the address that was in the field, so it goes as soon as that is
          // edited.
          setHint(null);
        }}
      />
      <div className="relative">
        <TextField
          label="Password"
          type="password"
          name="password"
          autoComplete="current-password"
          data-tour="signin.password"
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
        <button
          type="button"
          data-tour="signin.forgot"
          onClick={resetPassword}
          className="absolute top-0 right-0 text-caption font-medium text-accent-text hover:underline"
        >
          Forgot password?
        </button>
      </div>
      {hint && (
        <p role="status" className="text-caption text-secondary">
          {hint}
        </p>
      )}
      <Button
        type="submit"
        variant="secondary"
        fullWidth
        loading={isBusy}
        disabled={disabled || email === '' || password === ''}
        data-tour="signin.submit"
      >
        {isBusy ? 'Signing in…' : 'Sign in with email'}
      </Button>
    </form>
  );
}
