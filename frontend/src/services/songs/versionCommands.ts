/*
 * Carries out what the operator asks of the version open in the lyric editor. Commands that would
 * lose unsaved changes by moving on first put a question into the store's savePrompt and wait for
 * its answer. Writes go through songVersions, and the editor is loaded anew only after one has
 * succeeded, so a failed write leaves it as it was. The song handed to a command may be older than
 * the library's, which is why `latest` reads it again.
 */
import type { SongData, SongVersion } from '@shared/song/song';
import {
  newVersionFrom,
  newVersionFromSlides,
  ORIGINAL_VERSION_ID,
  songVersionsOf,
} from '@shared/song/versions';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { notify } from '@/stores/notifications/notify';
import { type SaveAnswer, seedLyricEditor, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { hasUnsavedChanges, saveOpenVersion, slidesToSave, storedDetailsOf } from './lyricSaving';
import { addVersion, askVersionName, deleteVersion, findVersion, renameVersion } from './songVersions';

/** The song in the lyric editor as the library holds it, and the version being edited. */
export interface OpenVersion {
  song: SongData;
  version: SongVersion;
}

const latest = (song: SongData) => SongLibraryClient.getSong(song.id) ?? song;

function showVersion(song: SongData, versionId: string): void {
  // The operator may have moved on to another song while a write was under way.
  if (useLyricEditorStore.getState().songId !== song.id) return;
  // Read again, because the caller's song lacks the write that was just made.
  seedLyricEditor(latest(song), findVersion(latest(song), versionId)?.id);
}

/** Asks about unsaved changes, and answers whether to go on. */
async function settleChanges({ name }: Pick<SongVersion, 'name'>): Promise<boolean> {
  if (!hasUnsavedChanges()) return true;

  // A quit may come while the same question is open.
  useLyricEditorStore.getState().savePrompt?.answer('cancel');
  // Whoever calls `answer` in the store settles this promise. The resolver also serves to
  // recognise this question below.
  const { promise, resolve } = Promise.withResolvers<SaveAnswer>();
  useLyricEditorStore.setState({ savePrompt: { versionName: name, answer: resolve } });
  const answer = await promise;
  // A newer question may have answered this one with "cancel" and taken its place, and must stay
  // open.
  if (useLyricEditorStore.getState().savePrompt?.answer === resolve)
    useLyricEditorStore.setState({ savePrompt: null });

  // "save" goes on only if saveOpenVersion answers true, and "cancel" stops here.
  return answer === 'save' ? saveOpenVersion() : answer === 'discard';
}

/**
 * Whether the editor may close by Escape or its cross, which are also pressed by mistake. Its "Cancel" drops the
 * changes unasked.
 */
export function settleBeforeClosing(): Promise<boolean> {
  const title = useLyricEditorStore.getState().details.title.trim();
  return settleChanges({ name: title || 'this song' });
}

/**
 * Counts the whole list: with two entries it offers "Version 3".
 */
const nextVersionName = (song: SongData) => `Version ${songVersionsOf(song).length + 1}`;

export async function switchVersion({ song, version }: OpenVersion, versionId: string): Promise<void> {
  if (versionId !== version.id && (await settleChanges(version))) showVersion(song, versionId);
}

export async function copyOpenVersion({ song, version }: OpenVersion): Promise<void> {
  if (!(await settleChanges(version))) return;

  const name = await askVersionName({
    title: 'New version',
    message: `Name this version, like Band order or Short version. It starts as a copy of ${version.name}.`,
    confirmLabel: 'Create',
    defaultValue: nextVersionName(song),
  });
  if (!name) return;

  // Settling may just have saved, so the copy is made from the stored song and not from `song`,
  // which still has the older words.
  const copy = newVersionFrom(latest(song), version.id, name);
  if (await addVersion(song.id, copy)) showVersion(song, copy.id);
}

export async function saveAsNewVersion({ song, version }: OpenVersion): Promise<void> {
  // Nothing needs settling here: the unsaved slides go into the new version, and the open one
  // isn't written.
  const slides = slidesToSave();
  if (!slides) return;

  const name = await askVersionName({
    title: 'Save as new version',
    message: `Name this version. ${version.name} stays as it was last saved.`,
    confirmLabel: 'Save',
    defaultValue: nextVersionName(song),
  });
  if (!name) return;

  const created = newVersionFromSlides(slides, name);
  const { details } = useLyricEditorStore.getState();
  // Title and other details go along only from Original. Saved from another version, the song
  // keeps the details it has.
  const changedDetails = version.id === ORIGINAL_VERSION_ID ? storedDetailsOf(details) : undefined;
  if (await addVersion(song.id, created, changedDetails)) showVersion(song, created.id);
}

export async function renameOpenVersion({ song, version }: OpenVersion): Promise<void> {
  const name = await askVersionName({
    title: 'Rename version',
    message: 'Give this version a new name.',
    confirmLabel: 'Rename',
    defaultValue: version.name,
  });
  if (name) await renameVersion(song.id, version.id, name);
}

export async function deleteOpenVersion({ song, version }: OpenVersion): Promise<void> {
  const isConfirmed = await notify.confirm({
    title: `Delete ${version.name}?`,
    message: "This version's words go away with it. Original and your other versions stay as they are.",
    confirmLabel: 'Delete',
    danger: true,
  });
  // The deleted version can't stay in the editor, so Original takes its place. When Original
  // itself was to go, deleteVersion answers false and nothing is loaded.
  if (isConfirmed && (await deleteVersion(song.id, version.id))) showVersion(song, ORIGINAL_VERSION_ID);
}
