/*
 * Shows the translations whose source is online, each with a sign of whether it can be reached and
 * a button to pin it. Account, connection and catalog state are boiled down to one problem text,
 * which sets both the notice on top and the globe in every row. The rows don't depend on that
 * problem, so translations that are already known can still be pinned while offline or signed out.
 */
import { Globe, Pin } from 'lucide-react';
import { Badge, Icon, IconButton, InlineNotice, SettingsCard, SettingsRow } from '@/components/ui';
import { useBibleTranslations } from '@/hooks/bible/useBibleTranslations';
import { useAccountStore } from '@/stores/account/accountStore';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';

/** The online translations, of which the church can pin those that it uses. */
export function OnlineBibleSettingsList() {
  const { translations, isCatalogLoading } = useBibleTranslations();
  const online = translations.filter(({ source }) => source === 'online');
  const { pinnedVersions, togglePinnedVersion } = useUnifiedStore((state) => state.bible);
  // One text or null for the whole list: reach is judged for all online translations together, not
  // one by one.
  const problem = useProblem();

  // A problem takes precedence over the notices for an empty list, so a signed-out user is told to
  // sign in and not that there are no translations.
  return (
    <div className="flex flex-col gap-2.5">
      {problem ? (
        <InlineNotice tone="neutral">{problem}</InlineNotice>
      ) : (
        online.length === 0 && (
          <InlineNotice tone="neutral">
            {isCatalogLoading ? 'Looking for online translations.' : 'There are no online translations yet.'}
          </InlineNotice>
        )
      )}

      {online.length > 0 && (
        <SettingsCard>
          {online.map(({ code, name, copyright }) => (
            <SettingsRow
              key={code}
              label={name}
              description={copyright}
              control={
                <>
                  <Icon
                    icon={Globe}
                    size={14}
                    color={problem ? 'tertiary' : 'secondary'}
                    label={problem ? 'Out of reach' : 'Available'}
                  />
                  <Badge>{code}</Badge>
                  <IconButton
                    size="sm"
                    icon={Pin}
                    label={`Pin ${code}`}
                    title="Pinned translations come first"
                    aria-pressed={pinnedVersions.includes(code)}
                    onClick={() => togglePinnedVersion(code)}
                  />
                </>
              }
            />
          ))}
        </SettingsCard>
      )}
    </div>
  );
}

/** Why no online translation can be read now, or null. */
function useProblem(): string | null {
  const isSignedIn = useAccountStore((state) => state.sessionIdTokenSentToMain);
  const isOnline = useOnlineStatusStore((state) => state.isOnline);
  // An earlier error doesn't count while the catalog loads again, so a new attempt clears the
  // notice until it ends.
  const hasFailed = useBibleStore((state) => state.onlineStatus === 'error' && !state.isCatalogLoading);

  // The order matters: being offline is named first, as signing in or refreshing wouldn't help
  // then. The hooks all run above these returns, because React needs them in the same order on
  // each render.
  if (!isOnline) return "You're offline. Verses that are in your service already still work.";
  if (!isSignedIn) return 'Sign in to use online translations.';
  return hasFailed ? "Couldn't reach the online translations. Try Refresh in a minute." : null;
}
