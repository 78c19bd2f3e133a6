/*
 * Lists the songs as cards, either the ordinary ones or the hidden ones, narrowed by search and
 * labels. The filtered array feeds the list, the selection, the footer count and the search
 * report, and it also decides whether a hovered song may still be previewed. Cards share one hover
 * object, and the preview holds or releases it through the same object, so the pointer can cross
 * from card to preview. Preset targets rise from the cards to one picker, as the editor and the
 * import dialog are reached through their stores.
 */
import { Eye, EyeOff, FolderInput, Import, Music, Plus, SearchX } from 'lucide-react';
import { useDeferredValue, useMemo, useState } from 'react';
import { Button, EmptyState, ErrorState, IconButton, type MenuEntry } from '@/components/ui';
import { useBrowserSearchQuery } from '@/hooks/library/useBrowserSearchQuery';
import { useBrowserSelection } from '@/hooks/library/useBrowserSelection';
import { useLabelFilter } from '@/hooks/library/useLabelFilter';
import { useLibraryItems } from '@/hooks/library/useLibraryItems';
import { useSearchReport } from '@/hooks/library/useSearchReport';
import { useSongPreviewHover } from '@/hooks/library/useSongPreviewHover';
import { usePronunciationPrefetch } from '@/hooks/songs/usePronunciationPrefetch';
import { setSongsHidden } from '@/services/library/songActions';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useSongEditorStore } from '@/stores/library/songEditorStore';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { searchSongs } from '@/utils/library/librarySearch';
import { ActionsMenuButton } from '../frame/ActionsMenuButton';
import { BrowserFooter } from '../frame/BrowserFooter';
import { BrowserTab, PlaceholderCards } from '../frame/BrowserTab';
import { DimmingList } from '../frame/DimmingList';
import { LibraryLabelFilter, NoLabelMatches } from '../frame/LibraryLabelFilter';
import { LibraryPresetPicker, type PresetTarget } from '../frame/LibraryPresetPicker';
import { SongCard } from './SongCard';
import { SongLyricsPreview } from './SongLyricsPreview';

/**
 * A null id is how the New song entry asks for an editor without an existing song.
 */
const openEditor = (songId: string | null) => useSongEditorStore.getState().open(songId);
const importFromOtherApps = () => useUnifiedStore.getState().modals.setShowSmartImportModal(true);

/**
 * The entries can live outside the component because their handlers read the stores when pressed
 * and depend on no props or state.
 */
const IMPORT_ENTRIES: MenuEntry[] = [
  { label: 'New song', icon: Plus, onSelect: () => openEditor(null) },
  { type: 'separator' },
  { label: 'Import from other apps…', icon: FolderInput, onSelect: importFromOtherApps },
];

export function SongsBrowser() {
  const library = useLibraryItems(SongLibraryClient);
  const { searchQuery, setSearchQuery } = useBrowserSearchQuery('songs');
  // The search box shows searchQuery at once, while the filter, the report and the empty state
  // follow this deferred copy. Typing therefore stays quick even when searching a long library
  // takes a while.
  const query = useDeferredValue(searchQuery);
  const labels = useLabelFilter('song');
  const [showHidden, setShowHidden] = useState(false);
  const [presetTarget, setPresetTarget] = useState<PresetTarget | null>(null);

  const songs = useMemo(() => {
    // Boolean() makes a missing flag equal to false. With showHidden false, songs marked false or
    // undefined stay and those marked true drop out; with showHidden true it is the reverse, so
    // the two views never mix.
    const offered = library.items.filter((song) => Boolean(song.hidden) === showHidden);
    // The order is hidden state, then search, then labels, each working on what the one before
    // left.
    return labels.apply(searchSongs(offered, query));
  }, [library.items, showHidden, query, labels.apply]);
  useSearchReport('songs', query, songs.length);

  usePronunciationPrefetch();

  const selection = useBrowserSelection('song', songs);
  const hover = useSongPreviewHover();
  // The song is looked up in the filtered list by id, so the preview gets the current song object,
  // and it disappears if a search, a label or hiding takes the song out of view.
  const previewed = hover.preview && songs.find(({ id }) => id === hover.preview?.songId);

  // The selector returns a number and not the filtered array. A fresh array would differ on every
  // store change, while an equal count causes no render.
  const duplicatesCount = useCloudSyncStatusStore(
    ({ items }) =>
      [...items.values()].filter(({ kind, status }) => kind === 'song' && status === 'conflict').length,
  );

  // The footer button always moves the selected songs to the other view: from the ordinary list it
  // sends true, from the hidden list false. The preview is held back while a preset target is set,
  // so the two do not show together, and its key gives each song a newly mounted popover.
  return (
    <BrowserTab
      title={showHidden ? 'Hidden songs' : 'Songs'}
      narrowPlaceholder="Search title, artist or lyrics"
      search={{
        value: searchQuery,
        onChange: setSearchQuery,
        placeholder: 'Search songs (e.g., title, artist, lyrics)',
        'aria-label': 'Search songs',
        'data-tour': 'mediabrowser.search-songs',
      }}
      actions={
        <>
          <LibraryLabelFilter
            filter={labels}
            dataTour="mediabrowser.songs-labels"
            duplicatesCount={duplicatesCount}
            hidden={{
              isShown: showHidden,
              exists: library.items.some((song) => song.hidden),
              // This switches only which songs are listed; the songs' own flags stay as they are.
              toggle: () => setShowHidden(!showHidden),
            }}
          />
          <ActionsMenuButton
            icon={Import}
            label="Import"
            ariaLabel="Import songs"
            dataTour="mediabrowser.songs-import"
            actions={IMPORT_ENTRIES}
          />
        </>
      }
    >
      {library.isLoading ? (
        <PlaceholderCards />
      ) : songs.length > 0 ? (
        <DimmingList
          ariaLabel="Songs"
          dataTour="mediabrowser.songs-list"
          items={songs}
          resetKey={query}
          renderItem={(song) => <SongCard {...{ song, selection, hover }} onChangePreset={setPresetTarget} />}
        />
      ) : labels.isActive ? (
        <NoLabelMatches filter={labels} none="songs" all="songs" />
      ) : (
        <div data-tour="mediabrowser.songs-list" className="flex min-h-0 flex-1 flex-col">
          <NoSongs hasFailed={library.hasFailed} isSearching={query.trim() !== ''} showHidden={showHidden} />
        </div>
      )}

      <BrowserFooter kind="song" count={songs.length} selection={selection}>
        <IconButton
          icon={showHidden ? Eye : EyeOff}
          size="sm"
          label={showHidden ? 'Unhide' : 'Hide'}
          data-tour="mediabrowser.songs-select-hide"
          onClick={() => void setSongsHidden(selection.selectedIds, !showHidden)}
        />
      </BrowserFooter>

      <LibraryPresetPicker kind="song" target={presetTarget} onClose={() => setPresetTarget(null)} />
      {hover.preview && previewed && !presetTarget && (
        <SongLyricsPreview
          key={previewed.id}
          song={previewed}
          anchorRect={hover.preview.anchorRect}
          onClose={hover.close}
          onPointerEnter={hover.hold}
          onPointerLeave={hover.leave}
          onEdit={() => {
            // The preview is closed before the editor opens, so it is not left standing beside its
            // card.
            hover.close();
            openEditor(previewed.id);
          }}
        />
      )}
    </BrowserTab>
  );
}

/**
 * Reached only when no song is listed and no label filter is active. The checks run from the most
 * pressing cause down: failed load, search without a match, empty hidden view, empty library.
 */
function NoSongs({
  hasFailed,
  isSearching,
  showHidden,
}: Record<'hasFailed' | 'isSearching' | 'showHidden', boolean>) {
  if (hasFailed)
    return <ErrorState title="Couldn't load your songs" onRetry={() => void SongLibraryClient.load()} />;
  if (isSearching)
    return <EmptyState icon={SearchX} title="No songs found" description="Try a different search term" />;

  // The import button would be out of place here, since the ordinary list may well hold songs; the
  // text explains how one gets hidden.
  if (showHidden) {
    return (
      <EmptyState
        icon={EyeOff}
        title="No hidden songs."
        description="Right-click a song and choose Hide to tuck it away without deleting it."
      />
    );
  }

  return (
    <EmptyState
      icon={Music}
      title="No songs yet"
      action={
        <Button size="sm" icon={FolderInput} onClick={importFromOtherApps}>
          Import from other apps
        </Button>
      }
    />
  );
}
