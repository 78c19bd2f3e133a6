/*
 * Lists the slide decks as cards that can be searched, filtered by label and selected, with a menu
 * for making new ones. One filtered array drives the cards, the selection, the footer count and
 * the search report, so they agree on what is listed. A card passes its preset target up to the
 * tab's state, where the single picker reads it. What fills the body is settled in a fixed order:
 * loading, cards, no label match, and last NoDecks, which tells a failed load, a fruitless search
 * and an empty library apart.
 */
import type { PlainTextSlideData } from '@shared/slides/deck';
import { FilePlus, Plus, Presentation, SearchX, Sparkles } from 'lucide-react';
import { useMemo, useState } from 'react';
import { SmartSlideDesignModal } from '@/components/slides/smartSlides/SmartSlideDesignModal';
import { EmptyState, ErrorState, type MenuEntry } from '@/components/ui';
import { useBrowserSearchQuery } from '@/hooks/library/useBrowserSearchQuery';
import { type BrowserSelection, useBrowserSelection } from '@/hooks/library/useBrowserSelection';
import { useLabelFilter } from '@/hooks/library/useLabelFilter';
import { useLibraryItems } from '@/hooks/library/useLibraryItems';
import { useSearchReport } from '@/hooks/library/useSearchReport';
import { useEffectivePresetId } from '@/hooks/presets/useEffectivePresetId';
import { useOnlineGuard } from '@/hooks/workspace/useOnlineGuard';
import { deckCardItem } from '@/services/library/cardItems';
import { createBlankDeck, editDeck, renameDeckOrSay } from '@/services/library/deckActions';
import { deckLibraryItem } from '@/services/slides/deckTimelineSlides';
import { openSmartSlides, SMART_SLIDES_NAME } from '@/services/slides/smartSlides/smartSlides';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { searchDecks } from '@/utils/library/librarySearch';
import { LibraryItemCard } from '../cards/LibraryItemCard';
import { ActionsMenuButton } from '../frame/ActionsMenuButton';
import { BrowserFooter } from '../frame/BrowserFooter';
import { BrowserTab, PlaceholderCards } from '../frame/BrowserTab';
import { DimmingList } from '../frame/DimmingList';
import { LibraryLabelFilter, NoLabelMatches } from '../frame/LibraryLabelFilter';
import { LibraryPresetPicker, type PresetTarget } from '../frame/LibraryPresetPicker';

export function SlidesBrowser() {
  const library = useLibraryItems(SlideLibraryClient);
  const { searchQuery, setSearchQuery } = useBrowserSearchQuery('slides');
  const labels = useLabelFilter('slide');
  const [presetTarget, setPresetTarget] = useState<PresetTarget | null>(null);

  // The search runs first and the labels then narrow its result. The memo hands out the same array
  // until the items, the query or labels.apply change, so a render for another reason, such as
  // opening the preset picker, does not search again.
  const decks = useMemo(
    () => labels.apply(searchDecks(library.items, searchQuery)),
    [library.items, searchQuery, labels.apply],
  );
  const selection = useBrowserSelection('slide', decks);
  useSearchReport('slides', searchQuery, decks.length);

  const { guardOnlineAction } = useOnlineGuard();
  // Missing cloud settings count the same as settings without the URL: both the menu entry and the
  // design modal are left out.
  const hasDesigner = Boolean(window.appAPI.cloudSettings?.smartFeaturesUrl);

  // Without a designer the && leaves a plain false as the first element, so the array still has
  // two places and whoever draws the menu must pass over that one.
  const createEntries: MenuEntry[] = [
    hasDesigner && {
      label: SMART_SLIDES_NAME,
      subtitle: 'From sermon notes',
      icon: Sparkles,
      dataTour: 'mediabrowser.smart-slides',
      className: 'text-accent-text',
      // The function is handed to the online guard uncalled, with the name to go with it. The
      // blank slide below goes without the guard.
      onSelect: () => guardOnlineAction(openSmartSlides, SMART_SLIDES_NAME),
    },
    { label: 'Blank slide', icon: FilePlus, onSelect: createBlankDeck },
  ];

  return (
    <BrowserTab
      title="Slides"
      search={{
        value: searchQuery,
        onChange: setSearchQuery,
        placeholder: 'Search slides...',
        'data-tour': 'mediabrowser.search-slides',
      }}
      actions={
        <>
          <LibraryLabelFilter filter={labels} dataTour="mediabrowser.slides-labels" />
          <ActionsMenuButton
            icon={Plus}
            label="New slides"
            ariaLabel="New slides"
            dataTour="mediabrowser.slides-create"
            actions={createEntries}
          />
        </>
      }
    >
      {library.isLoading ? (
        <PlaceholderCards />
      ) : decks.length > 0 ? (
        <DimmingList
          ariaLabel="Slides"
          dataTour="mediabrowser.slides-list"
          items={decks}
          resetKey={searchQuery}
          renderItem={(deck) => <DeckCard {...{ deck, selection }} onChangePreset={setPresetTarget} />}
        />
      ) : labels.isActive ? (
        <NoLabelMatches filter={labels} none="slides" all="slides" />
      ) : (
        <NoDecks hasFailed={library.hasFailed} isSearching={searchQuery.trim() !== ''} />
      )}

      <BrowserFooter kind="slide" count={decks.length} selection={selection} />
      <LibraryPresetPicker kind="slide" target={presetTarget} onClose={() => setPresetTarget(null)} />
      {hasDesigner && <SmartSlideDesignModal />}
    </BrowserTab>
  );
}

interface DeckCardProps {
  deck: PlainTextSlideData;
  selection: BrowserSelection;
  onChangePreset(target: PresetTarget): void;
}

/**
 * Only the deck is taken out of the props; the selection and the preset callback travel on to
 * LibraryItemCard in the rest object.
 */
function DeckCard({ deck, ...card }: DeckCardProps) {
  const defaultPresetId = useEffectivePresetId('slide');
  // A deck with no preset of its own is drawn with the effective slide preset, so its card changes
  // when that default does.
  const presetId = deck.presetId || defaultPresetId;
  // The filled-in preset goes on a copy of the deck, which leaves the library's own object without
  // one. Writing it there would turn a passing default into the deck's own choice.
  const item = useMemo(() => deckCardItem(deckLibraryItem({ ...deck, presetId })), [deck, presetId]);

  return (
    <LibraryItemCard
      {...card}
      item={item}
      onEdit={() => editDeck(deck.id)}
      onRename={(title) => renameDeckOrSay(deck.id, title)}
    />
  );
}

/**
 * The failure is tested before the search, so a query typed after a failed load still gets the
 * retry button and not advice to try another term.
 */
function NoDecks({ hasFailed, isSearching }: { hasFailed: boolean; isSearching: boolean }) {
  if (hasFailed)
    return <ErrorState title="Couldn't load your slides" onRetry={() => void SlideLibraryClient.load()} />;
  if (isSearching)
    return <EmptyState icon={SearchX} title="No slides found" description="Try a different search term" />;

  return (
    <EmptyState
      icon={Presentation}
      title="No slides yet"
      description="Sermon notes and announcements are kept here."
    />
  );
}
