/*
 * Fills the page before the first posts with a short list of what is left to do, about accounts
 * and service times. Connected accounts need nothing more, but appear as a ticked line while the
 * service times are still missing. What hasn't loaded yet counts as nothing to do, so no point
 * shows too early. With no points left, only the closing sentence and the children remain.
 */
import type { SocialAccount } from '@cloud/sundayPosts';
import { CalendarDays, Check, type LucideIcon, Share2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, Icon } from '@/components/ui';
import { useServiceTimes } from '@/hooks/sundayPosts/useServiceTimes';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { serviceTimesInUse } from '@/utils/sundayPosts/times/serviceTimes';
import { joinWithAnd, serviceListText } from '@/utils/sundayPosts/wording/postWording';
import { ConnectAccountsButton } from '../accounts/ConnectAccountsButton';

const NAMES_SHOWN = 2;

/**
 * Names two accounts at most and counts the rest. Five names leave others at 3, so the list is the
 * first two and "3 more"; with one or two names others is not above zero and they are used as they
 * are.
 */
function connectedSentence(names: readonly string[]): string {
  const others = names.length - NAMES_SHOWN;
  const shown = others > 0 ? [...names.slice(0, NAMES_SHOWN), `${others} more`] : names;
  return `Posts go to ${joinWithAnd(shown)}.`;
}

function ToDo({ icon, tour, children }: { icon: LucideIcon; tour: string; children: ReactNode }) {
  return (
    <li data-tour={tour} className="flex items-center gap-3 px-4 py-3 text-left text-control">
      <Icon icon={icon} size={16} color="secondary" />
      {children}
    </li>
  );
}

function AccountsToDo({ accounts }: { accounts: readonly SocialAccount[] }) {
  // Accounts with any other status are not named, as the sentence tells where posts go.
  const names = accounts.filter(({ status }) => status === 'connected').map(({ name }) => name);
  // hasAccounts can be a plain false: needsAccounts lets this line show only when the list is
  // empty or an account is connected, so having no names here means having no accounts.
  return (
    <ToDo icon={names.length > 0 ? Check : Share2} tour="sundayposts.empty-connect">
      <span className="flex-1">
        {names.length > 0 ? connectedSentence(names) : 'Facebook and Instagram are not connected yet.'}
      </span>
      {names.length === 0 && <ConnectAccountsButton hasAccounts={false} size="sm" />}
    </ToDo>
  );
}

/** Before the first posts: what the church can see to until then. */
export function PostsEmptyState({ children }: { children: ReactNode }) {
  const { isLoaded, services, canEdit } = useServiceTimes();
  const { socialAccounts, setSection } = useSundayPostsStore();
  // Null after loading means that no services were saved. Someone who can't edit them is not
  // asked, as they couldn't do anything about it.
  const areServicesMissing = isLoaded && canEdit && services === null;
  const isAnyConnected = socialAccounts?.some(({ status }) => status === 'connected');
  // An empty list asks for accounts, and a connected one is shown only beside missing services.
  // Accounts that haven't loaded, or of which none is connected, give no line here.
  const needsAccounts = socialAccounts?.length === 0 || (isAnyConnected && areServicesMissing);

  return (
    <div className="m-auto flex w-full max-w-120 flex-col items-center gap-5 py-5 text-center">
      {(needsAccounts || areServicesMissing) && (
        <div className="w-full">
          <h3 className="mb-2 text-left text-small font-semibold">To get ready:</h3>
          <ul className="divide-y rounded-lg border bg-surface-2">
            {needsAccounts && socialAccounts && <AccountsToDo accounts={socialAccounts} />}
            {areServicesMissing && (
              <ToDo icon={CalendarDays} tour="sundayposts.empty-services">
                <span className="flex-1">Your services: {serviceListText(serviceTimesInUse(null))}</span>
                <Button size="sm" variant="secondary" onClick={() => setSection('accounts')}>
                  Change
                </Button>
              </ToDo>
            )}
          </ul>
        </div>
      )}
      <p className="text-control text-secondary">
        Nothing here yet. A week of posts is made after your next service.
      </p>
      {children}
    </div>
  );
}
