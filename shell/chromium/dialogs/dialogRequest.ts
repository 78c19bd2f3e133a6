/*
 * Defines the channels and shapes of the messages between a dialog's page and the process that
 * opened it. The page first asks for its request, a picker may then list folders and test choices,
 * and one answer ends the dialog.
 */
import type { FileFilter, MessageBoxOptions } from '../../dialogs';

export const DIALOG_CHANNELS = {
  request: 'dialog:request',
  list: 'dialog:list',
  choose: 'dialog:choose',
  answer: 'dialog:answer',
} as const;

export interface PickerRequest {
  mode: 'file' | 'files' | 'folder' | 'save';
  title: string;
  buttonLabel: string;
  folder: string;
  /**
   * Empty when the picker starts in a folder rather than at a file.
   */
  name: string;
  filters: FileFilter[];
}

export type DialogRequest = ({ kind: 'question' } & MessageBoxOptions) | ({ kind: 'picker' } & PickerRequest);

export interface FolderListing {
  folder: string;
  parent: string;
  entries: { name: string; path: string; isFolder: boolean }[];
}

/** What comes of pressing a picker's button. */
export type Choice =
  | { outcome: 'chosen' | 'would-replace'; paths: string[] }
  | { outcome: 'enter'; folder: string }
  | { outcome: 'refused'; reason: string };
