import { z } from 'zod';
import {
  isLibraryKind,
  type LibraryKind,
  type RecentlyDeletedEntry,
  type TrashResult,
} from '../trash/trashTypes';
import { type Failure, invoke, type Result } from './contract';

const MAX_CHECKED_FILES = 5000;
const MAX_REL_PATH_LENGTH = 1024;
const EXPECTED_PATHS = 'Invalid payload: expected an array of relative paths';

const kind = z.custom<LibraryKind>(isLibraryKind, {
  error: ({ input }) => `Unknown library kind: ${String(input)}`,
});

// The stores judge each id and path themselves, so that one bad entry fails alone.
const ids = z.custom<string[]>(Array.isArray, 'Invalid payload: expected an array of ids');
const paths = z.custom<string[]>(Array.isArray, EXPECTED_PATHS);

const boundedPaths = z.custom<string[]>(
  (value) => z.array(z.string().max(MAX_REL_PATH_LENGTH)).max(MAX_CHECKED_FILES).safeParse(value).success,
  EXPECTED_PATHS,
);

/** Here `ok` is the list of ids that moved. Whether all did is told by `failed`. */
type TransitionReply = (TrashResult & { success: true }) | Failure;

function transition(name: string) {
  return invoke(name, kind, ids).returns<TransitionReply>();
}

/** Three-state delete for media, slide decks and songs. Where a kind is optional, none means all three. */
export const trashChannels = {
  stage: transition('trash:stage'),
  unstage: transition('trash:unstage'),
  graduate: transition('trash:graduate'),
  restore: transition('trash:restore'),
  purge: transition('trash:purge'),
  list: invoke('trash:list', kind.nullish()).returns<Result<{ items: RecentlyDeletedEntry[] }>>(),
  counts: invoke('trash:counts').returns<Result<{ counts: Record<LibraryKind, number> }>>(),
  usage: invoke('trash:usage').returns<Result<{ bytes: number }>>(),
  emptyAll: invoke('trash:emptyAll', kind.nullish()).returns<Result<{ emptied: number }>>(),
  presetsUsingMedia: invoke('trash:presetsUsingMedia', paths).returns<
    Result<{ usage: Record<string, string[]> }>
  >(),
  /** With `countsComing`, also those whose files the cloud is still to bring. */
  presetsMissingAssets: invoke(
    'trash:presetsMissingAssets',
    boundedPaths.optional(),
    z.boolean().optional(),
  ).returns<Result<{ missing: Record<string, string[]>; missingFiles: string[] }>>(),
};
