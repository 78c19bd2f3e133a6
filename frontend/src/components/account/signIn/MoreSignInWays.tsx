/*
 * Keeps the less common ways to sign in behind one button and a sheet. From the list, the operator
 * either moves on to the phone panel within the same sheet or leaves for the browser, which the
 * parent starts through `startInBrowser`. One state value decides both whether the sheet is open
 * and what it holds.
 */
import { type LucideIcon, Smartphone, UserRound } from 'lucide-react';
import { useState } from 'react';
import { Button, Icon, Modal } from '@/components/ui';
import { PhoneLinkPanel } from './PhoneLinkPanel';

interface MoreSignInWaysProps {
  disabled: boolean;
  onSignedIn?(): void;
  /** Begins in the browser, with this way of the web site's own. */
  startInBrowser(method: string): void;
}

interface WayProps {
  icon: LucideIcon;
  label: string;
  description: string;
  onClick(): void;
}

function Way({ icon, label, description, onClick }: WayProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex w-full items-center gap-3 rounded-md border border-default p-3 text-left transition hover:bg-hover"
    >
      <Icon icon={icon} color="secondary" />
      <span className="min-w-0">
        <span className="block text-small font-medium">{label}</span>
        <span className="block text-caption text-secondary">{description}</span>
      </span>
    </button>
  );
}

export function MoreSignInWays({ disabled, onSignedIn, startInBrowser }: MoreSignInWaysProps) {
  // PhoneLinkPanel is mounted only under 'phone'. Going back or closing the sheet therefore
  // unmounts it, which aborts its attempt, and opening it again asks for a new code.
  const [sheet, setSheet] = useState<'closed' | 'ways' | 'phone'>('closed');

  return (
    <>
      <Button
        size="sm"
        variant="ghost"
        fullWidth
        disabled={disabled}
        data-tour="signin.more-ways"
        onClick={() => setSheet('ways')}
      >
        More ways to sign in
      </Button>
      <Modal
        open={sheet !== 'closed'}
        onClose={() => setSheet('closed')}
        title="More ways to sign in"
        size={sheet === 'phone' ? 'md' : 'sm'}
      >
        {sheet === 'phone' ? (
          <PhoneLinkPanel onSignedIn={onSignedIn} onBack={() => setSheet('ways')} />
        ) : (
          <div className="flex flex-col gap-2">
            <Way
              icon={Smartphone}
              label="Use your phone"
              description="Type a short code into the Orvane app."
              onClick={() => setSheet('phone')}
            />
            <Way
              icon={UserRound}
              label="Use a different account"
              description="Choose who to sign in as in your browser."
              onClick={() => {
                // The sheet closes before the browser starts, so that it doesn't cover the
                // progress that the panel beneath goes on to show.
                setSheet('closed');
                startInBrowser('choose-account');
              }}
            />
          </div>
        )}
      </Modal>
    </>
  );
}
