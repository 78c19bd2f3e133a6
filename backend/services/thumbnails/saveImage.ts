/*
 * Saves picture bytes to a path that the operator picks in a dialog. The bytes must first begin
 * with the signature of their declared type; then a cleaned name is offered, the chosen path is
 * given a fitting extension, and the file is written. Cancelling ends in undefined, whereas bytes
 * of the wrong type or a failed write throw.
 */
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import type { ImageToSave } from '@shared/bridge/thumbnails';
import { errorCode } from '@shared/utils/errorName';
import type { SaveDialogOptions } from '@shell/dialogs';

/**
 * The first extension is the one that is offered and appended; the others are accepted when typed.
 */
const FORMATS = {
  'image/jpeg': { name: 'JPEG picture', extensions: ['jpg', 'jpeg'], signature: [0xff, 0xd8, 0xff] },
  'image/png': { name: 'PNG picture', extensions: ['png'], signature: [0x89, 0x50, 0x4e, 0x47] },
};
const FALLBACK_NAME = 'Picture';
const MAX_NAME_LENGTH = 80;

const log = createLogger('ImageSaveHandler');

type AskWhere = (options: SaveDialogOptions) => Promise<{ canceled: boolean; filePath: string }>;

/** A plain file name, without folder or extension. */
export function cleanSuggestedName(suggestion = ''): string {
  // The folder goes first, then the extension, then forbidden characters: "a/b/Psalm: 23.PNG"
  // becomes "Psalm 23".
  const name = suggestion
    .replace(/^.*[/\\]/s, '')
    .replace(/\.(jpe?g|png)$/i, '')
    .replace(/[<>:"|?*\p{Cc}\s]+/gu, ' ')
    .trim()
    .replace(/^\.+/, '');

  // The cut may leave a space at the end, hence the second trim. A name with nothing left becomes
  // the fallback.
  return name.slice(0, MAX_NAME_LENGTH).trim() || FALLBACK_NAME;
}

function withImageExtension(filePath: string, extensions: string[]): string {
  // For a JPEG, "photo.JPEG" stays as it is, while "photo.v2" becomes "photo.v2.jpg".
  return extensions.includes(extname(filePath).slice(1).toLowerCase())
    ? filePath
    : `${filePath}.${extensions[0]}`;
}

async function choosePath(
  askWhere: AskWhere,
  defaultPath: string,
  name: string,
  extensions: string[],
): Promise<string | undefined> {
  const { canceled, filePath } = await askWhere({ defaultPath, filters: [{ name, extensions }] });
  if (canceled || !filePath) return undefined;

  // The dialog has not asked about replacing a file of the completed name, so it is offered that name.
  const completed = withImageExtension(filePath, extensions);
  // Asks again until the operator confirms a path that needs no completing, the completed name is
  // free, or they cancel.
  return completed !== filePath && existsSync(completed)
    ? choosePath(askWhere, completed, name, extensions)
    : completed;
}

/** Writes a picture where the operator chooses. Answers the path, or none when they cancel. */
export async function saveImage(
  { bytes, mimeType, suggestedName }: ImageToSave,
  defaultFolder: string,
  askWhere: AskWhere,
): Promise<string | undefined> {
  const { name, extensions, signature } = FORMATS[mimeType];
  // Input that is too short fails as well, because a missing byte is undefined.
  if (signature.some((byte, index) => bytes[index] !== byte)) {
    throw new Error('bytes are not a picture of the given type');
  }

  const defaultPath = join(defaultFolder, `${cleanSuggestedName(suggestedName)}.${extensions[0]}`);
  const path = await choosePath(askWhere, defaultPath, name, extensions);

  try {
    if (path) await writeFile(path, bytes);
    return path;
  } catch (error) {
    // The path is left out of the log entry, and the caller gets a general message in place of the
    // system's error.
    log.warn('Saving a picture failed', { code: errorCode(error), mimeType });
    throw new Error('The picture could not be saved there');
  }
}
