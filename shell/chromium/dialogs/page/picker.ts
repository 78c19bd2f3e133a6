/*
 * Builds a file picker's form and keeps its list, name field and notice in step. `listing` is the
 * folder on show, and the name field holds what will be submitted, whether it was typed or filled
 * in by selecting entries. Submitting sends that text and the folder to the host, whose reply says
 * whether to enter a folder, show a refusal, ask before replacing or finish.
 */
import type { Choice, FolderListing, PickerRequest } from '../dialogRequest';
import { element } from './element';

export interface PickerHost {
  list(folder: string): Promise<FolderListing>;
  choose(text: string, folder: string): Promise<Choice>;
  answer(paths: string[]): void;
}

export function pickerForm(request: PickerRequest, host: PickerHost): HTMLFormElement {
  // Until the first listing arrives the folder is its own parent, so Up stays in place.
  let listing: FolderListing = { folder: request.folder, parent: request.folder, entries: [] };
  // The path last warned about. Submitting it again confirms the replacement, while another path
  // warns anew: `a.txt`, `b.txt`, `a.txt` gives three warnings.
  let warnedPath: string | undefined;

  const location = element('p');
  const notice = element('p', { role: 'alert' });
  const name = element('input', {
    ariaLabel: 'Name',
    placeholder: 'Name',
    value: request.name,
    autofocus: true,
  });
  // A size above 1 makes this a list box instead of a drop-down, even when only one entry can be
  // selected.
  const entries = element('select', { ariaLabel: 'Files', size: 2, multiple: request.mode === 'files' });
  // Options are matched to entries by index, so `enter` must rebuild them in the order of
  // `listing`.
  const selected = () => listing.entries.filter((_, index) => entries.options[index]?.selected);

  async function enter(folder: string): Promise<void> {
    try {
      // If this fails the old listing stays, so the folder on show is still the one that `submit`
      // sends.
      listing = await host.list(folder);
    } catch {
      notice.textContent = 'That folder cannot be opened.';
      return;
    }

    location.textContent = listing.folder;
    notice.textContent = '';
    entries.replaceChildren(
      ...listing.entries.map((entry) =>
        element(
          'option',
          { className: entry.isFolder ? 'folder' : '' },
          entry.name,
          entry.isFolder ? '/' : '',
        ),
      ),
    );
  }

  function goTo(folder: string): Promise<void> {
    // Saving returns to the proposed name. Otherwise the field is cleared, or the name of the
    // folder just entered would be looked up inside it.
    name.value = request.mode === 'save' ? request.name : '';
    return enter(folder);
  }

  async function submit(): Promise<void> {
    const choice = await host.choose(name.value, listing.folder);

    if (choice.outcome === 'enter') {
      await goTo(choice.folder);
    } else if (choice.outcome === 'refused') {
      notice.textContent = choice.reason;
    } else if (choice.outcome === 'would-replace' && choice.paths[0] !== warnedPath) {
      warnedPath = choice.paths[0];
      notice.textContent = `That file exists. Press ${request.buttonLabel} again to replace it.`;
    } else {
      host.answer(choice.paths);
    }
  }

  entries.onchange = () => {
    const names = selected().map((entry) => entry.name);
    // Several names are quoted so that the host can tell them apart: `a b.txt` and `c.txt` become
    // `"a b.txt" "c.txt"`. A single name stays bare, and no selection empties the field.
    name.value = names.length > 1 ? names.map((each) => `"${each}"`).join(' ') : names.join();
  };
  entries.ondblclick = () => {
    const [entry] = selected();
    if (entry) void (entry.isFolder ? goTo(entry.path) : submit());
  };
  void enter(request.folder);

  const up = element('button', { type: 'button', onclick: () => goTo(listing.parent) }, 'Up');
  const cancel = element('button', { type: 'button', onclick: () => host.answer([]) }, 'Cancel');
  return element(
    'form',
    { role: 'dialog', ariaLabel: request.title, onsubmit: submit },
    element('header', {}, up, location),
    entries,
    name,
    element('footer', {}, notice, cancel, element('button', { type: 'submit' }, request.buttonLabel)),
  );
}
