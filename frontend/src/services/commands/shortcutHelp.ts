/** The workspace's keys, in the words in which help shows them. */
export const SHORTCUT_HELP = [
  { keys: 'Spacebar', action: 'Advance to next slide' },
  { keys: 'Right Arrow / Down Arrow / Page Down', action: 'Advance to next slide' },
  { keys: 'Left Arrow / Up Arrow / Page Up', action: 'Go to previous slide' },
  { keys: 'Home', action: 'Go to first slide' },
  { keys: 'End', action: 'Go to last slide' },
  { keys: 'F1', action: 'Clear all screens (press again to show all)' },
  { keys: 'Cmd/Ctrl + Z', action: 'Undo last action' },
  { keys: 'Cmd/Ctrl + Shift + Z', action: 'Redo (Mac)' },
  { keys: 'Ctrl + Y', action: 'Redo (Windows/Linux)' },
  { keys: 'Cmd/Ctrl + D', action: 'Duplicate selected items' },
  { keys: 'Cmd/Ctrl + G', action: 'Group selected items' },
  { keys: 'Cmd/Ctrl + Shift + G', action: 'Ungroup selected items' },
  { keys: 'Cmd/Ctrl + A', action: 'Select all items' },
  { keys: 'Delete/Backspace', action: 'Delete selected items' },
  { keys: 'Escape', action: 'Clear selection' },
] as const;
