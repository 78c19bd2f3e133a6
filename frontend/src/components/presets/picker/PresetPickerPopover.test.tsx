/*
 * Tests the picker through what the operator sees and presses: which tile is marked, which id a
 * click hands over, and where the focus goes on opening and closing. A selected tile is found by
 * its pressed state, which the tile sets from `isSelected`.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { PresetPickerPopover } from './PresetPickerPopover';

// With nothing drawn for the thumbnail, the tests need no preset documents, and a tile's text is
// just its label and name.
vi.mock('./PresetThumbnail', () => ({ PresetThumbnail: () => null }));

// The Default tile holds its label and then the name of its preset, which run together as
// 'DefaultAmber'. With null only that tile is marked, although Amber itself is listed too; the
// empty id must match neither.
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

it("chooses each of two versions of one design, the church's and this computer's own", () => {
  // Both entries belong to one design, as the second's `sharedId` is the first's id. They must
  // still count as two choices.
  const presets = [
    { id: 'amber', name: 'Our Amber', type: 'song' },
    { id: 'amber-2', sharedId: 'amber', name: 'Amber', type: 'song' },
  ] as const;
  const onSelect = vi.fn();
  render(
    <PresetPickerPopover
      {...{ presets, onSelect }}
      isOpen
      anchorRect={{ left: 0, right: 0, top: 0, bottom: 0 }}
      filterType="song"
      currentPresetId="amber-2"
      onClose={vi.fn()}
    />,
  );

  // Exactly one tile may be pressed, as `getByRole` throws when it finds two.
  expect(screen.getByRole('button', { pressed: true }).textContent).toBe('Amber');
  for (const name of ['Amber', 'Our Amber']) fireEvent.click(screen.getByRole('button', { name }));
  // Each tile hands over its own id, in the order of the clicks; the two must not fold into
  // 'amber'.
  expect(onSelect.mock.calls).toEqual([['amber-2'], ['amber']]);
});

it('gives the focus back to the card that it was opened for', async () => {
  const page = (isOpen: boolean) => (
    <>
      <button type="button">Card</button>
      <PresetPickerPopover isOpen={isOpen} presets={[]} onSelect={vi.fn()} onClose={vi.fn()} />
    </>
  );
  const { rerender } = render(page(false));
  // Has to come before the opening, when the popover notes which element to give the focus back
  // to.
  screen.getByText('Card').focus();

  rerender(page(true));
  // The search field takes the focus by a timer, so the test waits for it. The return to the card
  // is expected at once.
  await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByRole('searchbox')));
  rerender(page(false));
  expect(document.activeElement).toBe(screen.getByText('Card'));
});
