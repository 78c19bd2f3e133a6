/*
 * Shows an opacity from 0 to 1 as a percentage and edits it with a slider; 0.4 reads 40%, and an
 * unset value counts as 1, or 100%.
 */
import { Blend } from 'lucide-react';
import { FlyoutButton } from '../controls/FlyoutButton';
import { PercentSlider } from '../controls/SliderControl';
import { useIsToolbarVertical } from '../controls/toolbarDock';

export function OpacityPopover({ value = 1, onChange }: { value?: number; onChange(opacity: number): void }) {
  const name = useIsToolbarVertical() ? 'Opacity' : 'Adjust opacity';
  const percent = `${Math.round(value * 100)}%`;

  return (
    <FlyoutButton icon={Blend} ariaLabel={name} readout={percent} tooltip={`Opacity: ${percent}`}>
      <PercentSlider label="Opacity" value={value} onChange={onChange} />
    </FlyoutButton>
  );
}
