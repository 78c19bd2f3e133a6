/*
 * Holds the advanced screen options in one collapsible card: preview labels, livestream
 * background, video quality and saved screens. The sections share no props or local state, as each
 * reads and writes a store directly, so they can be moved or removed independently. The two
 * sections defined here have no save step: a change to a control goes to the unified store at
 * once.
 */
import {
  CollapsibleSection,
  DropdownSelect,
  type SelectOption,
  SettingsRow,
  SettingsSection,
  ToggleSwitch,
} from '@/components/ui';
import type { PerformanceMode } from '@/stores/screens/performanceModeSlice';
import type { ScreenLabelPosition } from '@/stores/settings/settings';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { LivestreamBackgroundSettings } from './LivestreamBackgroundSettings';
import { SavedScreens } from './SavedScreens';

const LABEL_POSITIONS: SelectOption<ScreenLabelPosition>[] = [
  { value: 'top-left', label: 'Top left' },
  { value: 'top-right', label: 'Top right' },
  { value: 'bottom-left', label: 'Bottom left' },
  { value: 'bottom-right', label: 'Bottom right' },
];

export function ScreenLabelsAdvanced() {
  return (
    <CollapsibleSection id="screens-advanced-settings" title="Advanced" variant="card">
      <div className="flex flex-col gap-7 pt-5">
        <PreviewLabels />
        <LivestreamBackgroundSettings />
        <VideoQuality />
        <SavedScreens />
      </div>
    </CollapsibleSection>
  );
}

function PreviewLabels() {
  // Both controls write through the same setter but pass just the field they change, so the setter
  // has to merge it with the other. Hiding the labels leaves the position as it was; the dropdown
  // is disabled but still shows it, and it applies again when labels return.
  const { show, position } = useUnifiedStore((state) => state.settings.screenLabels);
  const setScreenLabels = useUnifiedStore((state) => state.settings.setScreenLabels);

  return (
    <SettingsSection
      title="Preview labels"
      description="Names on the preview windows. Never shown on your screens."
    >
      <SettingsRow
        label="Show labels"
        control={
          <ToggleSwitch
            label="Show labels"
            checked={show}
            onChange={(isOn) => setScreenLabels({ show: isOn })}
          />
        }
      />
      <SettingsRow
        label="Label position"
        description={!show && 'Turn on Show labels to choose a position.'}
        control={
          <DropdownSelect
            ariaLabel="Label position"
            className="min-w-35"
            options={LABEL_POSITIONS}
            value={position}
            disabled={!show}
            onChange={(corner) => setScreenLabels({ position: corner })}
          />
        }
      />
    </SettingsSection>
  );
}

function VideoQuality() {
  // `performanceMode` is what the operator chose, while `performanceAutoOn` tells what the
  // automatic choice has come to, with null for no result yet. The two are separate so that “Auto”
  // stays selected whichever way it turns out.
  const { autoAdjustEnabled, performanceMode, performanceAutoOn, setAutoAdjustEnabled, setPerformanceMode } =
    useUnifiedStore((state) => state.renderQuality);

  // Built on each render because the first label depends on the state: null gives “Auto”, true
  // gives “Auto (on)” and false gives “Auto (off)”. The suffix changes the label alone; the stored
  // value remains `auto`.
  const modes: SelectOption<PerformanceMode>[] = [
    {
      value: 'auto',
      label: performanceAutoOn === null ? 'Auto' : `Auto (${performanceAutoOn ? 'on' : 'off'})`,
    },
    { value: 'on', label: 'On' },
    { value: 'off', label: 'Off' },
  ];

  return (
    <SettingsSection title="Video quality">
      <SettingsRow
        label="Auto quality"
        control={
          <ToggleSwitch
            label="Auto quality"
            dataTour="settings.render-quality-auto"
            checked={autoAdjustEnabled}
            onChange={setAutoAdjustEnabled}
          />
        }
      />
      <SettingsRow
        label="Performance mode"
        description="Smoother video on older computers."
        control={
          <DropdownSelect
            ariaLabel="Performance mode"
            dataTour="settings.performance-mode"
            className="min-w-35"
            options={modes}
            value={performanceMode}
            onChange={setPerformanceMode}
          />
        }
      />
    </SettingsSection>
  );
}
