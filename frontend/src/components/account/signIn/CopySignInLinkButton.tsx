/*
 * Copies the sign-in link to the clipboard and says so on the button for two seconds; without a
 * link the button is disabled.
 */
import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/components/ui';

const COPIED_FOR_MS = 2000;

export function CopySignInLinkButton({
  authUrl,
  fullWidth,
}: {
  authUrl: string | null;
  fullWidth?: boolean;
}) {
  // A count rather than a flag, so that a second copy restarts the timer: copies at 0 and 1.5
  // seconds keep "Copied" up until 3.5.
  const [copies, setCopies] = useState(0);

  useEffect(() => {
    if (copies === 0) return;

    const timer = setTimeout(() => setCopies(0), COPIED_FOR_MS);
    return () => clearTimeout(timer);
  }, [copies]);

  async function copy(): Promise<void> {
    if (!authUrl) return;
    await navigator.clipboard.writeText(authUrl);
    setCopies((count) => count + 1);
  }

  return (
    <Button
      size="sm"
      variant="secondary"
      icon={copies > 0 ? Check : Copy}
      fullWidth={fullWidth}
      disabled={!authUrl}
      onClick={copy}
    >
      {copies > 0 ? 'Copied' : 'Copy the link'}
    </Button>
  );
}
