import type { SongSelectSong } from '@shared/import/songSelectText';
import type { SongData } from '@shared/song/song';
import { SONG_DETAILS, type SongDetail, songDetails } from '@shared/song/songDetails';
import { flattenVersion, ORIGINAL_VERSION_ID } from '@shared/song/versions';
import { create } from 'zustand';
import { editCard } from '@/utils/songs/cardOperations';
import { documentOfSlides, haveSameContent, type LyricDocument } from '@/utils/songs/lyricDocument';

const MAX_UNDO_STEPS = 100;
/** What is typed between two such pauses is one step to undo. */
const TYPING_PAUSE_MS = 1000;

export interface SongDetails extends Record<SongDetail, string> {
  title: string;
  /** Null follows the default preset for songs. */
  presetId: string | null;
}

export type SaveAnswer = 'save' | 'discard' | 'cancel';

interface LyricEditorState {
  /** Null for a song that is not in the library yet. */
  songId: string | null;
  /** The song as it was opened. */
  source: SongData | null;
  versionId: string;
  details: SongDetails;
  document: LyricDocument;
  past: LyricDocument[];
  future: LyricDocument[];
  /** What the open text box holds that the document does not yet. */
  typing: { uid: string; text: string; typedAt: number; textsAtPauses: string[] } | null;
  expandedUid: string | null;
  dismissedVariantUids: ReadonlySet<string>;
  /** The last SongSelect download that was pasted. */
  download: SongSelectSong | null;
  /** The Smart Split that is under way. */
  split: object | null;
  savePrompt: { versionName: string; answer(answer: SaveAnswer): void } | null;
}

export function detailsOfSong(song: SongData | null): SongDetails {
  const details = songDetails((detail) => song?.[detail] ?? '');
  return { title: song?.title ?? '', ...details, presetId: song?.defaultPreset ?? null };
}

function stateOf(song: SongData | null, versionId: string): LyricEditorState {
  return {
    songId: song?.id ?? null,
    source: song,
    versionId,
    details: detailsOfSong(song),
    document: documentOfSlides(song ? flattenVersion(song, versionId) : [], song?.smartSplitApplied),
    past: [],
    future: [],
    typing: null,
    expandedUid: null,
    dismissedVariantUids: new Set(),
    download: null,
    split: null,
    savePrompt: null,
  };
}

/** The song that is open in the lyric editor. */
export const useLyricEditorStore = create(() => stateOf(null, ORIGINAL_VERSION_ID));

const { getState: get, setState: set } = useLyricEditorStore;

/** Starts afresh on a version of a song, or on a new song. */
export function seedLyricEditor(song: SongData | null, versionId = ORIGINAL_VERSION_ID): void {
  get().savePrompt?.answer('cancel');
  set(stateOf(song, versionId));
}

export function changeDetails(changes: Partial<SongDetails>): void {
  set({ details: { ...get().details, ...changes } });
}

export function typeInCard(uid: string, text: string): void {
  if (get().typing?.uid !== uid) commitTyping();

  const { typing } = get();
  const typedAt = performance.now();
  const hasPaused = typing !== null && typedAt - typing.typedAt >= TYPING_PAUSE_MS;
  const textsAtPauses = [...(typing?.textsAtPauses ?? []), ...(hasPaused ? [typing.text] : [])];
  set({ typing: { uid, text, typedAt, textsAtPauses } });
}

/** Moves the open text box's text into the document. Whatever reads or changes the document does this first. */
export function commitTyping(): void {
  const { typing, document: before } = get();
  if (!typing) return;

  set({ typing: null });
  const { uid, text, textsAtPauses } = typing;
  for (const earlier of textsAtPauses.slice(-MAX_UNDO_STEPS)) record(editCard(before, uid, earlier).document);
  const { document, download } = editCard(before, uid, text);
  record(document);
  if (download) takeDetailsFrom(download);
}

export function replaceCardText(uid: string, text: string): void {
  typeInCard(uid, text);
  commitTyping();
}

export function changeDocument(change: (document: LyricDocument) => LyricDocument): void {
  commitTyping();
  record(change(get().document));
}

export function expandCard(uid: string | null): void {
  commitTyping();
  set({ expandedUid: uid });
}

export function dismissVariantNote(uid: string): void {
  set({ dismissedVariantUids: new Set(get().dismissedVariantUids).add(uid) });
}

export function undoLyricEdit(): void {
  commitTyping();
  const { past, document, future } = get();
  const previous = past.at(-1);
  if (previous) set({ document: previous, past: past.slice(0, -1), future: [...future, document] });
}

export function redoLyricEdit(): void {
  commitTyping();
  const { past, document, future } = get();
  const next = future.at(-1);
  if (next) set({ document: next, past: [...past, document], future: future.slice(0, -1) });
}

function record(document: LyricDocument): void {
  const { document: before, past } = get();
  if (haveSameContent(before, document)) set({ document });
  else set({ document, past: [...past, before].slice(-MAX_UNDO_STEPS), future: [] });
}

/** What the operator has typed wins, and only Original holds the song's details. */
function takeDetailsFrom(download: SongSelectSong): void {
  if (get().versionId === ORIGINAL_VERSION_ID) {
    for (const field of ['title', ...SONG_DETAILS] as const) {
      if (!get().details[field].trim()) changeDetails({ [field]: download[field] ?? '' });
    }
  }
  set({ download });
}
