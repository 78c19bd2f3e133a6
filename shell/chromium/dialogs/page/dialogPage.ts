/*
 * Runs inside a dialog's window, where it fetches the request, builds the matching form and sends
 * back what the user chose. It does not close the window itself: the answer settles a promise in
 * the process that opened the window, which then destroys it.
 */
import { createChromiumPageHost } from '../../page/pageHost';
import { type Choice, DIALOG_CHANNELS, type DialogRequest, type FolderListing } from '../dialogRequest';
import { DIALOG_STYLES } from './dialogStyles';
import { element, onEscape } from './element';
import { pickerForm } from './picker';
import { questionForm } from './question';

const { messaging } = createChromiumPageHost();

const ask = <Reply>(channel: string, ...args: unknown[]) =>
  messaging.invoke(channel, ...args) as Promise<Reply>;
/**
 * Without a value it sends undefined, which the other side takes as cancelled.
 */
const answer = (value?: unknown) => messaging.send(DIALOG_CHANNELS.answer, value);

function formFor(request: DialogRequest): HTMLFormElement {
  if (request.kind === 'question') return questionForm(request, answer);

  return pickerForm(request, {
    list: (folder) => ask<FolderListing>(DIALOG_CHANNELS.list, folder),
    choose: (text, folder) => ask<Choice>(DIALOG_CHANNELS.choose, text, folder),
    answer,
  });
}

addEventListener('load', async () => {
  const request = await ask<DialogRequest>(DIALOG_CHANNELS.request);
  document.title = request.title ?? 'Orvane';
  document.head.append(element('style', {}, DIALOG_STYLES));
  document.body.append(formFor(request));
});
// Without this the browser would submit the form itself and load a new page in place of the
// dialog.
addEventListener('submit', (event) => event.preventDefault(), true);
onEscape(() => answer());
