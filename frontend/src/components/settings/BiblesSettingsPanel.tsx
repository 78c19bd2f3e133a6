/*
 * Shows the Bibles held on this computer with a manual refresh, and below them the online list
 * when the cloud settings have a smart features address. One hook supplies the translations, the
 * read status and the refresh action. Mounting also asks for a catalog refresh if the catalog is
 * stale, while the panel draws what it already has.
 */
import { RotateCw } from 'lucide-react';
import { useEffect } from 'react';
import { OnlineBibleSettingsList } from '@/components/bible/OnlineBibleSettingsList';
import {
  Badge,
  Button,
  InlineNotice,
  SettingsCard,
  SettingsPanelStack,
  SettingsRow,
  SettingsSection,
} from '@/components/ui';
import { useBibleTranslations } from '@/hooks/bible/useBibleTranslations';
import { refreshBibleCatalogIfStale } from '@/services/bible/bibleCatalogRefresh';

/**
 * Keyed by the hook's status, but a running load borrows the 'idle' text whatever the status is,
 * so a retry after an error reads as a search and not as a failure.
 */
const WHY_NONE = {
  idle: 'Looking for Bibles on this computer.',
  error: "Couldn't read the Bibles on this computer. Try Refresh.",
  ready:
    'No Bibles found on this computer yet. Orvane copies them in the background after it starts. Try Refresh in a minute.',
};

/**
 * Null gives an empty string, so nothing is shown before the first refresh. The undefined locale
 * means the system's own: five past nine reads "Updated at 9:05 AM" in US English.
 */
function formatLastBibleRefresh(time: Date | null): string {
  return time
    ? `Updated at ${time.toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' })}`
    : '';
}

export function BiblesSettingsPanel() {
  const { translations, status, isCatalogLoading, lastRefreshAt, refresh } = useBibleTranslations();
  // Online translations come in the same array. They are dropped here because they have their own
  // section below.
  const local = translations.filter(({ source }) => source === 'local');
  // An error from the last try is held back while a new one runs. Once it counts as failed, the
  // warning shows even above a list that still has entries.
  const failed = status === 'error' && !isCatalogLoading;

  useEffect(() => {
    void refreshBibleCatalogIfStale();
  }, []);

  const action = (
    <div className="flex shrink-0 items-center gap-3">
      <span role="status" className="text-caption text-tertiary">
        {isCatalogLoading ? 'Refreshing…' : !failed && formatLastBibleRefresh(lastRefreshAt)}
      </span>
      <Button size="sm" variant="secondary" icon={RotateCw} loading={isCatalogLoading} onClick={refresh}>
        Refresh
      </Button>
    </div>
  );

  return (
    <SettingsPanelStack>
      <SettingsSection
        title="Bible translations"
        description="Stored on this computer, so they work without internet."
        action={action}
        card={false}
      >
        {(failed || local.length === 0) && (
          <InlineNotice tone={failed ? 'warning' : 'neutral'}>
            {WHY_NONE[isCatalogLoading ? 'idle' : status]}
          </InlineNotice>
        )}
        {local.length > 0 && (
          <SettingsCard>
            {local.map(({ code, name }) => (
              <SettingsRow key={code} label={name} control={<Badge>{code}</Badge>} />
            ))}
          </SettingsCard>
        )}
      </SettingsSection>

      {window.appAPI.cloudSettings?.smartFeaturesUrl && (
        <SettingsSection
          title="Online translations"
          description="These need an internet connection."
          card={false}
        >
          <OnlineBibleSettingsList />
        </SettingsSection>
      )}
    </SettingsPanelStack>
  );
}
