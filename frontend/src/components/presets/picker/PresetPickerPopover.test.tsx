import { render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { PresetPickerPopover } from './PresetPickerPopover';

vi.mock('./PresetThumbnail', () => ({ PresetThumbnail: () => null }));

it.each([
  ['Default for items without a preset', null, ['DefaultAmber']],
  ['the preset that the items share', 'amber', ['Amber']],
  ['nothing for items that differ', '', []],
])('marks %s', (_, currentPresetId, marked) => {
  render(
    <PresetPickerPopover
      isOpen
      anchorRect={{ left: 0, right: 0, top: 0, bottom: 0 }}
      presets={[{ id: 'amber', name: 'Amber', type: 'song' }]}
      filterType="song"
      showDefaultOption
      defaultPresetId="amber"
      currentPresetId={currentPresetId}
      onSelect={vi.fn()}
      onClose={vi.fn()}
    />,
  );

  expect(screen.queryAllByRole('button', { pressed: true }).map((tile) => tile.textContent)).toEqual(marked);
});
