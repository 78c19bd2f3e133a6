/*
 * Draws one song as a library card and adds what only songs have: menu entries to hide and copy
 * it, an Unhide button while it is hidden, and a badge when its sections lack labels. Opening the
 * editor and flipping the hidden flag are each written once and shared by the controls that need
 * them. The surrounding div reports the pointer to the hover object passed in by the tab.
 */
import { needsLabelWarning } from '@shared/song/labelWarning';
import type { SongData } from '@shared/song/song';
import { Copy, Eye, EyeOff } from 'lucide-react';
import { useMemo } from 'react';
import type { MenuEntry } from '@/components/ui';
import type { BrowserSelection } from '@/hooks/library/useBrowserSelection';
import type { useSongPreviewHover } from '@/hooks/library/useSongPreviewHover';
import { songCardItem } from '@/services/library/cardItems';
import { makeSongCopy, renameSong, setSongsHidden } from '@/services/library/songActions';
import { useSongEditorStore } from '@/stores/library/songEditorStore';
import { CardButton } from '../cards/CardQuickActions';
import { CardWarningBadge } from '../cards/CardWarningBadge';
import { LibraryItemCard } from '../cards/LibraryItemCard';
import type { PresetTarget } from '../frame/LibraryPresetPicker';

interface SongCardProps {
  song: SongData;
  selection: BrowserSelection;
  hover: ReturnType<typeof useSongPreviewHover>;
  onChangePreset(target: PresetTarget): void;
}

export function SongCard({ song, selection, hover, onChangePreset }: SongCardProps) {
  const { id, hidden } = song;
  const item = useMemo(() => songCardItem(song), [song]);
  // Like the card item above, this is worked out again only for a new song object, so a song
  // changed in place would keep its old badge.
  const lacksLabels = useMemo(() => needsLabelWarning(song.slides, song.smartSplitApplied), [song]);

  const edit = () => useSongEditorStore.getState().open(id);
  // Sends the opposite of the flag as last rendered: a hidden song is sent false, any other true.
  const toggleHidden = () => void setSongsHidden([id], !hidden);

  const ownEntries: MenuEntry[] = [
    {
      label: hidden ? 'Unhide' : 'Hide',
      icon: hidden ? Eye : EyeOff,
      dataTour: 'mediabrowser.songs-hide',
      onSelect: toggleHidden,
    },
    {
      label: 'Make a copy',
      icon: Copy,
      dataTour: 'mediabrowser.songs-make-copy',
      onSelect: () => void makeSongCopy(id),
    },
  ];

  // A pointer that enters with a button held, as in a drag, has buttons above 0 and opens no
  // preview. The press is caught in the capture phase, so the preview closes even if a control
  // inside the card stops the event.
  return (
    <div
      onPointerEnter={({ currentTarget, buttons }) => buttons === 0 && hover.enterCard(id, currentTarget)}
      onPointerLeave={hover.leave}
      onPointerDownCapture={hover.close}
    >
      <LibraryItemCard
        {...{ item, selection, ownEntries, onChangePreset }}
        onEdit={edit}
        onRename={(title) => void renameSong(id, title)}
      >
        {hidden && (
          <CardButton
            variant="secondary"
            icon={Eye}
            aria-label={`Unhide ${song.title || 'song'}`}
            data-tour="mediabrowser.songs-unhide"
            onClick={toggleHidden}
            className="absolute top-1.5 right-1.5 z-30 after:absolute after:-inset-2.5"
          >
            Unhide
          </CardButton>
        )}
        {lacksLabels && (
          <CardWarningBadge
            position="bottom-left"
            title="This song's sections need labels. Open it to add them."
            data-tour="mediabrowser.song-label-warning"
            onClick={edit}
          />
        )}
      </LibraryItemCard>
    </div>
  );
}
