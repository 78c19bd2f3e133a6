/*
 * Draws the bar across the top of the workspace: sync, phone and save status on the left, tools on
 * the right, and window buttons at the far end where they are needed. It keeps no state of its
 * own. The settings and preset buttons call store actions, and the two dialogs mounted at the end
 * of the header take no props, so opening them goes through those stores. The same stores feed
 * `aria-expanded` back to the buttons.
 */
import { Palette, Settings } from 'lucide-react';
import logo from '@/assets/logo.svg';
import { SeatChip } from '@/components/account/seat/SeatChip';
import { HelpButton } from '@/components/guides/help/HelpButton';
import { NotificationHistoryButton } from '@/components/notifications/NotificationHistoryButton';
import { PresetManagerHost } from '@/components/presetManager/PresetManagerHost';
import { SettingsDialog } from '@/components/settings/SettingsDialog';
import { SundayPostsButton } from '@/components/sundayPosts/SundayPostsButton';
import { PhoneIndicator } from '@/components/sync/PhoneIndicator';
import { SyncStatusButton } from '@/components/sync/SyncStatusButton';
import { cn, SaveStatusIndicator } from '@/components/ui';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useUpdateStore } from '@/stores/updates/updateStore';
import { TopBarButton } from './TopBarButton';
import { WindowControls } from './WindowControls';

export function TopBar() {
  const saveStatus = useUnifiedStore((state) => state.saveStatus);
  const settingsOpen = useUnifiedStore((state) => state.modals.settingsOpen);
  // Wrapped in an arrow function below, so that the click event doesn't reach it as an argument.
  const openSettings = useUnifiedStore((state) => state.modals.openSettings);
  const isManagerOpen = usePresetManagerModal((state) => state.isOpen);
  const openPresetManager = usePresetManagerModal((state) => state.openPresetManager);
  // True for the `downloaded` state alone. It changes the tooltip of the settings button and puts
  // a dot on its corner; the dot ignores the pointer, so clicks there still reach the button.
  const isUpdateReady = useUpdateStore((state) => state.status.state === 'downloaded');
  // On macOS the system draws its own window buttons at the left, so the bar starts further in and
  // leaves out `WindowControls`.
  const isMac = window.appAPI.platform === 'darwin';

  // The header is a drag area for the window. A control added here needs `window-no-drag` on
  // itself or on a parent, or pressing it drags the window instead.
  return (
    <header
      data-recedes
      className={cn('window-drag flex h-11 shrink-0 items-center gap-2', isMac ? 'pl-22' : 'pl-4')}
    >
      <img src={logo} alt="" draggable={false} className="size-5" />
      <h1 className="text-small font-bold tracking-tight">Orvane</h1>
      <div className="window-no-drag">
        <SyncStatusButton />
      </div>
      <PhoneIndicator />
      <SaveStatusIndicator status={saveStatus} data-testid="save-status" />

      <div className="window-no-drag mr-1 ml-auto flex items-center gap-1">
        <SeatChip />
        <TopBarButton
          icon={Palette}
          label="Manage Presets"
          data-tour="topbar.preset-manager"
          aria-haspopup="dialog"
          aria-expanded={isManagerOpen}
          onClick={openPresetManager}
        />
        <SundayPostsButton />
        <HelpButton />
        <NotificationHistoryButton />
        <span className="relative grid">
          <TopBarButton
            icon={Settings}
            label="Settings"
            title={isUpdateReady ? 'Settings — update ready to install' : undefined}
            data-tour="topbar.settings"
            aria-haspopup="dialog"
            aria-expanded={settingsOpen}
            onClick={() => openSettings()}
          />
          {isUpdateReady && (
            <span className="pointer-events-none absolute top-1 right-1 size-2 rounded-full bg-accent" />
          )}
        </span>
      </div>
      {!isMac && <WindowControls />}

      <SettingsDialog />
      <PresetManagerHost />
    </header>
  );
}
