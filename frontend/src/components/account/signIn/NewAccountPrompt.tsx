/*
 * Offers to create an account on the web site, opened through the app's shell and so outside this
 * window.
 */
import { Button, type ButtonProps } from '@/components/ui';
import { webPage } from '@/services/account/webApi';

/**
 * Callers can choose only the look; the size and the address stay the same here and in
 * SignInPanel's error notice.
 */
export function CreateAccountButton(props: Pick<ButtonProps, 'variant'>) {
  return (
    <Button
      size="sm"
      {...props}
      data-tour="signin.create-account"
      onClick={() => void window.appAPI.shell.openExternal(webPage('/login?signup=1'))}
    >
      Create an account
    </Button>
  );
}

export function NewAccountPrompt() {
  return (
    <p className="flex items-center justify-center gap-1 text-control text-secondary">
      New to Orvane?
      <CreateAccountButton variant="text" />
    </p>
  );
}
