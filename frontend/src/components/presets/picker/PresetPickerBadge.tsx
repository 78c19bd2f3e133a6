/*
 * A warning in the corner of a picker tile, for a preset whose media is missing.
 */
import { TriangleAlert } from 'lucide-react';
import { CornerBadge, Icon } from '@/components/ui';

export function PresetPickerBadge() {
  return (
    <CornerBadge position="bottom-right" inset="md" tone="warning">
      <Icon icon={TriangleAlert} size={10} />
      Media missing
    </CornerBadge>
  );
}
