import type { PlainTextSlideData } from '@shared/slides/deck';
import type { SongData } from '@shared/song/song';
import { ORIGINAL_VERSION_ID } from '@shared/song/versions';
import type { GroupV3 } from '@shared/timeline/group';
import type { SlideV3 } from '@shared/timeline/slide';
import { isSongTitleSlide } from '@shared/timeline/slideKinds';
import { librarySongOf } from '@/stores/library/librarySongOf';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { presetIdToStore } from '@/stores/presets/effectivePreset';
import { buildSongVersion } from '@/stores/timeline/buildSongGroup';
import type { PlacedGroup, SlideFacts } from '@/utils/library/editPlacedGroup';
import { ownPresetIdOf } from '@/utils/timeline/groups/groupRecords';
import { sectionsOfDeck } from '../slides/deckSections';
import { deckTimelineSlides, sectionToTimelineSlides } from '../slides/deckTimelineSlides';
import { findVersion } from '../songs/songVersions';

/** An edit of a song or a deck, made in its library. */
export interface LibraryEdit extends SlideFacts {
  title: string;
  /** The design that the edit gave to the item. */
  chosenPresetId?: string;
  /** Which form of the item the group shows, as a version of a song; undefined for another item's group. */
  formIn(group: GroupV3): string | undefined;
  /** The item as that group would hold it before and after the edit. Nothing when that form of it is gone. */
  build(group: GroupV3): Promise<{ before: PlacedGroup; after: PlacedGroup } | undefined>;
  /** A slide of the item as it would stand alone before and after the edit. Nothing for another item's slide. */
  buildSlide?(slide: SlideV3): { before?: SlideV3; after?: SlideV3 } | undefined;
}

/** No lyrics are like it, and a blank slide is not either. */
const TITLE_SLIDE = '\0';

const versionIdOf = ({ songMetadata }: GroupV3) => songMetadata?.versionId ?? ORIGINAL_VERSION_ID;

function chosenPresetId(kind: 'song' | 'slide', before?: string, after?: string): string | undefined {
  const chosen = presetIdToStore(kind, after);
  return chosen === presetIdToStore(kind, before) ? undefined : chosen;
}

export function songEdit(before: SongData, after: SongData): LibraryEdit {
  return {
    title: after.title,
    chosenPresetId: chosenPresetId('song', before.defaultPreset, after.defaultPreset),
    formIn: (group) => (librarySongOf(group, before)?.id === after.id ? versionIdOf(group) : undefined),
    async build(group) {
      const versionId = versionIdOf(group);
      if (!findVersion(after, versionId)) return undefined;
      return {
        before: await buildSongVersion(group, before, versionId),
        after: await buildSongVersion(group, after, versionId),
      };
    },
    textOf: (slide) => (isSongTitleSlide(slide) ? TITLE_SLIDE : (slide.content ?? '')),
  };
}

export function deckEdit(before: PlainTextSlideData, after: PlainTextSlideData): LibraryEdit {
  const isOfDeck = (deckId = '') => SlideLibraryClient.get(deckId)?.id === after.id;
  const placed = (group: GroupV3, deck: PlainTextSlideData): PlacedGroup => {
    // They bear their section's id, and the deck may be in the service twice.
    const children = deckTimelineSlides(deck).map((slide) => ({
      ...slide,
      id: crypto.randomUUID(),
      // A new slide looks like the others of the group, whatever design the library's deck has.
      presetId: ownPresetIdOf(group) ?? slide.presetId,
    }));
    return { group: { ...group, title: deck.title }, children };
  };

  return {
    title: after.title,
    chosenPresetId: chosenPresetId('slide', before.presetId, after.presetId),
    formIn: ({ sourceDeckId }) => (isOfDeck(sourceDeckId) ? 'deck' : undefined),
    build: async (group) => ({ before: placed(group, before), after: placed(group, after) }),
    buildSlide(slide) {
      // The one section of an old deck bears the deck's id.
      const { sourceDeckId, sectionId = after.id } = slide.metadata ?? {};
      if (!isOfDeck(sourceDeckId)) return undefined;

      const [was = [], is = []] = [before, after].map((deck) => {
        const section = sectionsOfDeck(deck).find(({ id }) => id === sectionId);
        return section && sectionToTimelineSlides(section, { presetId: slide.presetId });
      });
      // A section may hold a Bible verse too, which has a slide of its own.
      const place = was.findIndex(({ kind, ref }) =>
        kind === 'verse' ? ref === slide.ref : slide.kind !== 'verse',
      );
      return { before: was[place], after: is[place] };
    },
    // A section may hold a Bible verse too, which has a slide of its own.
    keyOf: ({ kind, ref, metadata }) =>
      metadata?.sectionId && `${metadata.sectionId} ${kind === 'verse' ? ref : ''}`,
    // A slide's content lacks the words of its smaller boxes.
    textOf: ({ payload }) => payload?.fields.map(({ text }) => text).join('\n') ?? '',
  };
}
