/*
 * Shows the settings tabs in a dialog whose open state and active tab live in the unified store.
 * The tab list is worked out on each render, and the panel of the matching tab is drawn inside an
 * error boundary. That boundary resets when the tab id changes, so one broken panel does not block
 * the others.
 */
import { Suspense } from 'react';
import { ErrorState, ResourceErrorBoundary, TabbedDialog } from '@/components/ui';
import { useHasPosts } from '@/hooks/sundayPosts/useHasPosts';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { SettingsTabId } from '@/stores/workspace/modalsSlice';
import { settingsTabs } from './settingsTabs';

export function SettingsDialog() {
  const { settingsOpen, activeSettingsTab, openSettings, closeSettings } = useUnifiedStore(
    (state) => state.modals,
  );
  const tabs = settingsTabs({ hasPosts: useHasPosts() });
  // The stored id may name a tab that is not in the current list, so the first tab stands in for
  // it.
  const tab = tabs.find(({ id }) => id === activeSettingsTab) ?? tabs[0];
  if (!tab) return null;

  return (
    <TabbedDialog<SettingsTabId>
      open={settingsOpen}
      onClose={closeSettings}
      title="Settings"
      tabListLabel="Settings categories"
      closeLabel="Close settings"
      idPrefix="settings"
      tabs={tabs}
      activeId={tab.id}
      onSelect={openSettings}
      alwaysShowScrollbar
    >
      <ResourceErrorBoundary
        boundaryName="SettingsPanel"
        resetKeys={[tab.id]}
        fallback={(_error, reset) => <ErrorState title="Couldn't open these settings" onRetry={reset} />}
      >
        <Suspense>
          <tab.Panel />
        </Suspense>
      </ResourceErrorBoundary>
    </TabbedDialog>
  );
}
