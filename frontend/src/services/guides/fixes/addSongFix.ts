/*
 * Asks how the operator wants to add a song, opens the matching place in the app and says what to
 * do there. Each way in WAYS brings its own action and its own text, and every action answers
 * whether the place did open, which decides both the message and the outcome.
 */
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { FixAction, GuidedFix } from './guidedFix';
import { openDestination } from './openDestination';

const openSongs: FixAction<[], boolean> = {
  id: 'app.open-songs',
  run: () => openDestination('songs-browser', 'mediabrowser.search-songs', 2000),
};

const openNewSong: FixAction<[], boolean> = {
  id: 'app.open-new-song',
  run: () => openDestination('new-song', 'lyriceditor.canvas', 8000),
};

const openSongImport: FixAction<[], boolean> = {
  id: 'app.open-song-import',
  // Reads the flag back from a fresh state, so the answer tells that the store took the change,
  // not that the window has been drawn.
  async run() {
    useUnifiedStore.getState().modals.setShowSmartImportModal(true);
    return useUnifiedStore.getState().modals.showSmartImportModal;
  },
};

/**
 * The keys double as the option ids in the question below, so the answer can be used directly to
 * look up the way.
 */
const WAYS = {
  type: {
    label: 'Type or paste the words',
    action: openNewSong,
    opened: 'The New song window is open. Type or paste the words in that window, then press Add to library.',
    isWindow: true,
  },
  import: {
    label: 'Bring it in from an app',
    action: openSongImport,
    opened: 'The import window is open. Choose the app your songs are in and follow the steps.',
    isWindow: true,
  },
  have: {
    label: 'It is already in my songs',
    action: openSongs,
    opened: 'Your songs are open on the left. Search for the name, then press the + Add button on the song.',
    isWindow: false,
  },
};

export const ADD_SONG_FIX: GuidedFix = {
  id: 'open-add-song',
  title: 'Add a song',
  helpArticle: { slug: 'add-a-song', title: 'Add a song' },

  async run({ step, ask, act, say, stepAside }) {
    step('Choose how');
    const choice = await ask('How do you want to add the song?', [
      { id: 'type', label: WAYS.type.label },
      { id: 'import', label: WAYS.import.label },
      { id: 'have', label: WAYS.have.label },
    ]);

    const way = WAYS[choice];
    const isOpen = await act(way.action);
    say(isOpen ? way.opened : 'I could not open that window. Try the Songs tab on the left.');
    if (isOpen && way.isWindow) stepAside();
    // Fixed means that the place is open. Whether a song was added afterwards is not checked.
    return isOpen ? 'fixed' : 'not-fixed';
  },
};
