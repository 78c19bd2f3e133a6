/*
 * Draws the general settings tab, or one of two setup pages in its place. Local state picks the
 * page, and going back records which one was left so that the advanced group can reopen at the
 * same button. Theme and timeline choices are read from the unified store and written straight
 * back to it, with no save step.
 */
import { GalleryHorizontal, LayoutGrid, Monitor, Moon, Sun } from 'lucide-react';
import { useState } from 'react';
import { ControlLinkSettingsPage } from '@/components/controlLink/ControlLinkSettingsPage';
import { MidiSettingsPage } from '@/components/midi/MidiSettingsPage';
import {
  SegmentedControl,
  type SegmentedOption,
  SettingsPanelStack,
  SettingsRow,
  SettingsSection,
  ToggleSwitch,
} from '@/components/ui';
import type { TimelineLayout } from '@/stores/settings/settings';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { ThemeMode } from '@/stores/workspace/workspaceSlices';
import { type AdvancedPage, AdvancedSettingsSection } from './AdvancedSettingsSection';
import { AboutSection } from './account/AboutSection';
import { hasAccountTab } from './account/hasAccountTab';
import { ResetSettingsSection } from './ResetSettingsSection';

const THEME_OPTIONS: SegmentedOption<ThemeMode>[] = [
  { value: 'light', label: 'Light', icon: Sun },
  { value: 'dark', label: 'Dark', icon: Moon },
  { value: 'system', label: 'System', icon: Monitor },
];

const TIMELINE_LAYOUT_OPTIONS: SegmentedOption<TimelineLayout>[] = [
  { value: 'timeline', label: 'Timeline', icon: GalleryHorizontal },
  { value: 'grid', label: 'Grid', icon: LayoutGrid },
];

/**
 * Used for both the visible row label and the switch's own label, so the two can't drift apart.
 */
const WHEEL_LABEL = 'Scroll wheel moves the timeline sideways';
const COLORS_LABEL = 'Color the timeline scrollbar';

/**
 * The About section is added at the end only when there is no account tab, because that tab shows
 * the same section itself.
 */
export function GeneralSettingsPanel() {
  const { mode, setTheme } = useUnifiedStore((state) => state.theme);
  const timeline = useUnifiedStore((state) => state.settings.timeline);
  // Each control below passes just the field it changes, such as `{ layout: 'grid' }`, so this
  // setter has to keep the other timeline fields.
  const setTimelineSettings = useUnifiedStore((state) => state.settings.setTimelineSettings);
  const [page, setPage] = useState<AdvancedPage | null>(null);
  // Kept here and not in the advanced section, because that section unmounts while a setup page is
  // open. This panel stays mounted through the swap, so the value survives it; opening the panel
  // anew starts at null again.
  const [returningFrom, setReturningFrom] = useState<AdvancedPage | null>(null);
  // Changes wording only: with a relay address the Layout description names AutoPilot, without one
  // the checklist. Missing cloud settings and an empty address both count as false.
  const canListen = Boolean(window.appAPI.cloudSettings?.relayUrl);

  // `page` still holds the page being left, as state does not change within a render. Leaving
  // 'midi' therefore stores 'midi' as the origin and null as the page, and React applies both in
  // one render.
  function goBack() {
    setReturningFrom(page);
    setPage(null);
  }

  // These returns must stay below the hooks, which have to run in the same order on every render.
  // Because they replace the whole panel, the advanced section mounts afresh on the way back, and
  // that is what lets its autofocus and its open state take effect.
  if (page === 'midi') return <MidiSettingsPage onBack={goBack} />;
  // An id added to the advanced list needs its own branch here. Without one, `setPage` would store
  // the id and the general panel would simply stay on screen.
  if (page === 'controlLink') return <ControlLinkSettingsPage onBack={goBack} />;

  return (
    <SettingsPanelStack>
      <SettingsSection title="Appearance">
        <SettingsRow
          label="Theme"
          control={
            <SegmentedControl
              ariaLabel="Theme"
              dataTour="settings.theme-toggle"
              options={THEME_OPTIONS}
              value={mode}
              onChange={setTheme}
            />
          }
        />
        <SettingsRow
          label="Layout"
          description={`Timeline view shows your service as one row of slides. Grid view shows it as a grid, with the preview and ${canListen ? 'AutoPilot' : 'the checklist'} on the right.`}
          control={
            <SegmentedControl
              ariaLabel="Layout"
              dataTour="settings.timeline-layout"
              options={TIMELINE_LAYOUT_OPTIONS}
              value={timeline.layout}
              onChange={(layout) => setTimelineSettings({ layout })}
            />
          }
        />
      </SettingsSection>

      <SettingsSection title="Timeline">
        <SettingsRow
          label={WHEEL_LABEL}
          description={
            timeline.layout === 'grid'
              ? 'Timeline view only. Grid view scrolls up and down.'
              : 'Turn off if you use a trackpad.'
          }
          control={
            <ToggleSwitch
              label={WHEEL_LABEL}
              dataTour="settings.timeline-wheel-scroll"
              checked={timeline.wheelScrollsSideways}
              onChange={(wheelScrollsSideways) => setTimelineSettings({ wheelScrollsSideways })}
            />
          }
        />
        <SettingsRow
          label={COLORS_LABEL}
          description="Shows a colored bar for each song and slide, with red for what’s live now. Off shows a plain scrollbar."
          control={
            <ToggleSwitch
              label={COLORS_LABEL}
              dataTour="settings.timeline-nav-colors"
              checked={timeline.showNavColors}
              onChange={(showNavColors) => setTimelineSettings({ showNavColors })}
            />
          }
        />
      </SettingsSection>

      <AdvancedSettingsSection returningFrom={returningFrom} onSetUp={setPage} />
      <ResetSettingsSection />
      {!hasAccountTab() && <AboutSection />}
    </SettingsPanelStack>
  );
}
