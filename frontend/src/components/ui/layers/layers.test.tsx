/*
 * Drives dialogs, menus, popovers and their helpers with simulated presses and keys, and judges
 * most of them by where the focus lands. A small stateful dialog with its own opening button draws
 * its children inside the modal, so tests can nest one dialog in another. Within a test the steps
 * build on the focus and the open layers left by the steps before, so their order matters.
 */
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { type ReactNode, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { isWorkspaceCovered } from '@/utils/keyboard';
import {
  ConfirmDialog,
  ConfirmRemoveButton,
  DropdownSelect,
  Glass,
  Layer,
  Menu,
  Modal,
  Popover,
  TabbedDialog,
  useClickOutside,
  useDialogCover,
} from '..';

/**
 * With nothing focused, the active element is the body and this gives the text of the whole page,
 * so a comparison with one button's label normally fails.
 */
const focusedText = () => document.activeElement?.textContent;

function Dialog({ name, children }: { name: string; children?: ReactNode }) {
  const [open, setOpen] = useState(false);

  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open {name}
      </button>
      <Modal open={open} onClose={() => setOpen(false)} title={name} showClose={false}>
        {children}
      </Modal>
    </>
  );
}

test('Escape closes one layer at a time, innermost first, and the page stays locked until the last', async () => {
  render(
    <Dialog name="outer">
      <Dialog name="inner">
        <DropdownSelect
          ariaLabel="Size"
          value="b"
          onChange={() => {}}
          options={[
            { value: 'a', label: 'Small' },
            { value: 'b', label: 'Large' },
          ]}
        />
      </Dialog>
    </Dialog>,
  );
  await userEvent.click(screen.getByText('Open outer'));
  await userEvent.click(screen.getByText('Open inner'));
  await userEvent.click(screen.getByRole('combobox'));
  // The list opens with the focus on the option for the current value "b", although it is the
  // second one.
  expect(document.activeElement).toBe(screen.getByRole('option', { name: 'Large' }));

  // Both dialogs are still open here: the key closes the list alone, and the combobox inside the
  // inner dialog gets the focus back.
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(screen.getByRole('combobox'));

  await userEvent.keyboard('{Escape}');
  // Two dialogs were open and one has closed, so the page must still be locked for the outer one.
  // Clearing the overflow whenever a dialog closes would fail here and still pass the last check.
  expect([focusedText(), document.body.style.overflow, isWorkspaceCovered()]).toEqual([
    'Open inner',
    'hidden',
    true,
  ]);

  await userEvent.keyboard('{Escape}');
  expect([focusedText(), document.body.style.overflow, isWorkspaceCovered()]).toEqual([
    'Open outer',
    '',
    false,
  ]);
});

test('a question about a row of a dialog leaves the focus on the next row when it removes that one', async () => {
  function Rows() {
    const [names, setNames] = useState(['Hall', 'Foyer', 'Stage']);
    const [asked, ask] = useState('');
    // The question closes and its row goes in the same update, so the button that opened the
    // question no longer exists when the focus is due to return.
    const remove = () => {
      ask('');
      setNames(names.filter((name) => name !== asked));
    };
    return (
      <>
        {names.map((name) => (
          <button key={name} type="button" onClick={() => ask(name)}>
            {name}
          </button>
        ))}
        <ConfirmDialog
          title="Remove?"
          message=""
          isOpen={asked !== ''}
          onConfirm={remove}
          onCancel={() => ask('')}
        />
      </>
    );
  }
  render(
    <Dialog name="screens">
      <Rows />
    </Dialog>,
  );
  await userEvent.click(screen.getByText('Open screens'));

  const focused = [];
  // Removing "Foyer" from Hall, Foyer, Stage leaves Stage as the next row. Removing "Stage" from
  // Hall, Stage leaves nothing after it, so the focus falls back to the row before, Hall.
  for (const name of ['Foyer', 'Stage']) {
    await userEvent.click(screen.getByText(name));
    await userEvent.click(screen.getByText('Confirm'));
    focused.push(focusedText());
  }
  expect(focused).toEqual(['Stage', 'Hall']);
});

// The dialog has two stops, "First" and the checked radio: the second radio belongs to the same
// group, and the disabled button cannot take the focus.
test('Tab stays inside a dialog and a tour that points at it, and a radio group is one stop', async () => {
  render(
    <Dialog name="choice">
      <button type="button">First</button>
      <input type="radio" name="size" defaultChecked />
      <input type="radio" name="size" />
      <button type="button" disabled />
    </Dialog>,
  );
  await userEvent.click(screen.getByText('Open choice'));
  await userEvent.click(screen.getByText('First'));

  // "First" is the first stop, so going backwards wraps round to the last one, the checked radio.
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(screen.getByRole('radio', { checked: true }));
  await userEvent.tab();
  expect(focusedText()).toBe('First');

  // A second render gets its own container, so the tour's popover lies outside the dialog and is
  // joined to its round by the attribute alone. Backwards from "First" now leads to "Next step"
  // rather than to the radio.
  render(
    <div data-guide-popover>
      <button type="button">Next step</button>
    </div>,
  );
  await userEvent.tab({ shift: true });
  expect(focusedText()).toBe('Next step');
  await userEvent.tab();
  expect(focusedText()).toBe('First');
});

test('a dialog takes the focus although what it holds arrives late', async () => {
  const { rerender } = render(<Modal open bare onClose={() => {}} aria-label="late" />);
  // The wait outlasts the 100 ms before a dialog first tries to take the focus, so that try has
  // already found nothing to focus. The button drawn next must be noticed by itself.
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(document.activeElement).toBe(document.body);

  rerender(
    <Modal open bare onClose={() => {}} aria-label="late">
      <button type="button">First</button>
    </Modal>,
  );
  await vi.waitFor(() => expect(focusedText()).toBe('First'));
});

test('Tab stays inside a dialog after the control that had the focus has gone', async () => {
  const dialog = (last: ReactNode) => (
    <>
      <button type="button">Behind</button>
      <Modal open bare onClose={() => {}} aria-label="deleted">
        <button type="button">Close</button>
        {last}
      </Modal>
    </>
  );
  const { rerender } = render(dialog(<button type="button">Restore</button>));
  await vi.waitFor(() => expect(focusedText()).toBe('Close'));
  // The click leaves the focus on "Restore". Drawing the dialog without that button drops the
  // focus to the body, from where an unhandled Tab could reach "Behind".
  await userEvent.click(screen.getByText('Restore'));

  rerender(dialog(null));
  await userEvent.tab();
  // The focus is put back in a timeout after the key press, so it may not be there yet when the
  // Tab call resolves.
  await vi.waitFor(() => expect(focusedText()).toBe('Close'));
});

test('a menu and its submenu are worked from the keyboard, and their clicks stay off the card beneath', async () => {
  const onSelect = vi.fn();
  const onCardClick = vi.fn();
  const items = [
    { label: 'Rename' },
    { label: 'Paste', disabled: true },
    { label: 'Move to', items: [{ label: 'Advent' }, { label: 'Easter', onSelect }] },
  ];
  render(
    <div role="none" onClick={onCardClick}>
      <Menu
        ariaLabel="Card"
        items={items}
        trigger={(props) => (
          <button type="button" {...props}>
            More
          </button>
        )}
      />
    </div>,
  );
  await userEvent.click(screen.getByText('More'));

  // Each step starts from the focus the last one left. The menu opens on "Rename"; down skips the
  // disabled "Paste", and down again wraps to the top. Up wraps back to "Move to" and right enters
  // its submenu at "Advent", which left closes again. Enter reopens it, up wraps from "Advent" to
  // "Easter", and the last Enter chooses that and returns the focus to the trigger.
  const steps = [
    ['{ArrowDown}', 'Move to'],
    ['{ArrowDown}', 'Rename'],
    ['{ArrowUp}{ArrowRight}', 'Advent'],
    ['{ArrowLeft}', 'Move to'],
    ['{Enter}{ArrowUp}', 'Easter'],
    ['{Enter}', 'More'],
  ] as const;
  for (const [keys, expected] of steps) {
    await userEvent.keyboard(keys);
    // The keys serve as the failure message, which tells the steps of the loop apart.
    expect(focusedText(), keys).toBe(expected);
  }

  expect(onSelect).toHaveBeenCalledOnce();
  // React events bubble along the component tree, even out of a portal, so the card would hear the
  // menu's clicks unless they were stopped.
  expect(onCardClick).not.toHaveBeenCalled();
  expect(screen.queryByRole('menu')).toBeNull();
});

test('a menu has given the focus back when it does what was chosen, and Tab can go on from there', async () => {
  // The mock returns the text focused at the moment it is called, so the check below proves that
  // the focus was back on "More" before the action ran, not merely afterwards.
  const onSelect = vi.fn(() => focusedText());
  render(
    <Menu
      ariaLabel="Card"
      items={[{ label: 'Edit', items: [{ label: 'Remove', onSelect }] }]}
      trigger={(props) => (
        <button type="button" {...props}>
          More
        </button>
      )}
    />,
  );

  await userEvent.click(screen.getByText('More'));
  await userEvent.keyboard('{ArrowRight}{Enter}');
  expect(onSelect).toHaveReturnedWith('More');
});

test('a dialog that was opened from a panel gives the focus back to the button of the panel', async () => {
  function Help() {
    const triggerRef = useRef<HTMLButtonElement>(null);
    // One value says which of the two is open, so opening the dialog closes the panel in the same
    // update and the button that was pressed goes with it. The focus therefore has to return to
    // "Help".
    const [open, setOpen] = useState<'panel' | 'dialog'>();
    const close = () => setOpen(undefined);

    return (
      <>
        <button ref={triggerRef} type="button" onClick={() => setOpen('panel')}>
          Help
        </button>
        <Popover isOpen={open === 'panel'} onClose={close} triggerRef={triggerRef}>
          <button type="button" onClick={() => setOpen('dialog')}>
            Report a problem
          </button>
        </Popover>
        <Modal open={open === 'dialog'} onClose={close} title="Report" />
      </>
    );
  }
  render(<Help />);

  await userEvent.click(screen.getByText('Help'));
  await userEvent.click(screen.getByText('Report a problem'));
  // A dialog takes the focus after a delay, so Escape is held back until it has arrived.
  await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText('Close modal')));
  await userEvent.keyboard('{Escape}');
  expect(focusedText()).toBe('Help');
});

test('a removal happens only on "Remove", and only once', async () => {
  const onConfirm = vi.fn();
  render(<ConfirmRemoveButton label="Psalm 23" onConfirm={onConfirm} />);

  await userEvent.click(screen.getByLabelText('Remove Psalm 23'));
  // Enter goes to whatever has the focus once the question is open, and that must not be the
  // removal.
  await userEvent.keyboard('{Enter}');
  expect(onConfirm).not.toHaveBeenCalled();

  await userEvent.click(screen.getByLabelText('Remove Psalm 23'));
  // The double click presses twice in a row, yet the removal may run only once. The text is
  // matched in full, so "Remove Psalm 23" would not be found by it.
  await userEvent.dblClick(screen.getByText('Remove'));
  expect(onConfirm).toHaveBeenCalledOnce();
});

test("a press on a panel's trigger, or in a list that it portals, is not outside it", async () => {
  const onOutside = vi.fn();

  // The trigger counts as inside because its ref is excluded. The list counts because React passes
  // its press through the glass's capture handler, although its DOM node lies elsewhere.
  // "Elsewhere" has neither, so it alone reports a press.
  function Panel() {
    const triggerRef = useRef<HTMLParagraphElement>(null);

    return (
      <>
        <p ref={triggerRef}>Trigger</p>
        <Glass {...useClickOutside(true, onOutside, [triggerRef])}>
          <Layer>List</Layer>
        </Glass>
        <p>Elsewhere</p>
      </>
    );
  }
  render(<Panel />);

  await userEvent.click(screen.getByText('Trigger'));
  await userEvent.click(screen.getByText('List'));
  expect(onOutside).not.toHaveBeenCalled();

  await userEvent.click(screen.getByText('Elsewhere'));
  expect(onOutside).toHaveBeenCalledOnce();
});

test("a tab's overlay lies over the whole dialog, not inside the tab's scrolling panel", () => {
  function Overlay() {
    const cover = useDialogCover();
    // Nothing is drawn while there is no cover to portal into.
    return cover && createPortal(<p>Overlay</p>, cover);
  }
  render(
    <TabbedDialog
      open
      covered
      title="Dialog"
      tabListLabel="Sections"
      closeLabel="Close"
      idPrefix="dialog"
      tabs={[{ id: 'first', label: 'First' }]}
      activeId="first"
      onSelect={() => {}}
      onClose={() => {}}
    >
      <Overlay />
    </TabbedDialog>,
  );

  // `closest` stops at the nearer of the two roles, so an overlay inside the tab's panel would
  // yield the panel and fail.
  expect(screen.getByText('Overlay').closest('[role="dialog"], [role="tabpanel"]')).toBe(
    screen.getByRole('dialog'),
  );
});
