/*
 * The "more options" button at the end of a row, with the menu it opens. The row's name goes into
 * both labels so that screen readers can tell the rows apart.
 */
import { Ellipsis } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { IconButton, Menu, type MenuEntry } from '@/components/ui';

function openOnArrowDown(event: KeyboardEvent<HTMLButtonElement>) {
  if (event.key !== 'ArrowDown') return;

  // Keeps the arrow key from scrolling the page; the click then opens the menu the way a press
  // does.
  event.preventDefault();
  event.currentTarget.click();
}

export function RowOptionsMenu({ row, items }: { row: string; items: MenuEntry[] }) {
  return (
    <Menu
      align="end"
      ariaLabel={`Options for ${row}`}
      items={items}
      trigger={(props) => (
        <IconButton
          {...props}
          size="sm"
          icon={Ellipsis}
          label={`More options for ${row}`}
          onKeyDown={openOnArrowDown}
        />
      )}
    />
  );
}
