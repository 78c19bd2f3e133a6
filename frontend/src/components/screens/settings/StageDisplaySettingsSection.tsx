/*
 * Sets the text size of the stage display, offering four fixed sizes for a stored scale that may
 * be any number.
 */
import { SegmentedControl, SettingsRow, SettingsSection } from '@/components/ui';
import { useUnifiedStore } from '@/stores/unifiedStore';

const STAGE_TEXT_SIZE_OPTIONS = [
  { value: 0.8, label: 'Small' },
  { value: 1, label: 'Normal' },
  { value: 1.25, label: 'Large' },
  { value: 1.5, label: 'Largest' },
];

/**
 * Finds the size to highlight, since a scale between two sizes would match no segment. For 1.4 the
 * distances are 0.6, 0.4, 0.15 and 0.1, so 1.5 wins. The strict comparison keeps the earlier size
 * on a tie: 1.125 gives 1, not 1.25. The stored scale stays as it is until the operator picks a
 * size.
 */
function nearestSize(scale: number): number {
  return STAGE_TEXT_SIZE_OPTIONS.map(({ value }) => value).reduce((nearest, size) =>
    Math.abs(size - scale) < Math.abs(nearest - scale) ? size : nearest,
  );
}

export function StageDisplaySettingsSection() {
  const textScale = useUnifiedStore((state) => state.settings.confidenceMonitor.textScale);
  const update = useUnifiedStore((state) => state.settings.updateConfidenceSettings);

  return (
    <SettingsSection title="Stage display">
      <SettingsRow
        label="Text size"
        description="How big the words are on the screen your speaker or singer sees."
        control={
          <SegmentedControl
            ariaLabel="Stage display text size"
            dataTour="settings.confidence-text-size"
            options={STAGE_TEXT_SIZE_OPTIONS}
            value={nearestSize(textScale)}
            onChange={(size) => update({ textScale: size })}
          />
        }
      />
    </SettingsSection>
  );
}
