/*
 * Rebuilds the text payload of a slide from its own fields, for slides that come without one.
 * contentOf picks the content factory by kind, contentToPayload fits the result to a layout, and
 * completeSlideForMerge adds both to the slide where they are absent.
 */
import {
  createPassageContent,
  createSlideContent,
  createSongContent,
  createVerseContent,
} from '@shared/presets/content/contentFactories';
import { contentToPayload } from '@shared/timeline/contentToPayload';
import type { SongMetadata } from '@shared/timeline/group';
import type { StoredContentPayload } from '@shared/timeline/payload';
import type { SlideV3 } from '@shared/timeline/slide';
import { churchCcliLicenseNumber } from '@/stores/account/accountStore';
import { PresetResolver } from './presetResolver';

function contentOf(slide: SlideV3, song: SongMetadata | undefined) {
  const { title = '', ref: reference = '', version, copyright } = slide;
  const text = slide.content ?? '';

  switch (slide.kind) {
    case 'verse':
      return createVerseContent({ text, reference, version, copyright });
    case 'passage':
      return createPassageContent({ text, reference, version });
    case 'songLyrics':
      return createSongContent({ title, lyrics: text });
    // Only the title slide draws on the song's metadata; without a song those fields are undefined
    // and the title remains.
    case 'songTitle':
      return createSongContent({
        title,
        copyright: song?.copyright,
        ccli: song?.ccli,
        author: song?.artist,
        churchCcliLicenseNumber: churchCcliLicenseNumber(),
      });
    case 'slide':
    case 'plain-text':
      return createSlideContent({ title, body: text });
    default:
      return undefined;
  }
}

/** Rebuilds a payload from a slide's own fields; none for a kind that has no text. */
export function buildSlidePayload(
  slide: SlideV3,
  layout: string,
  song?: SongMetadata,
): StoredContentPayload | undefined {
  const content = contentOf(slide, song);
  return (content && contentToPayload(content, layout)) ?? undefined;
}

/** The slide with the layout and payload that a merge needs, inferring what it lacks; none when that fails. */
export function completeSlideForMerge(slide: SlideV3, song?: SongMetadata): SlideV3 | undefined {
  // A complete slide comes back as the same object. Otherwise a copy is made: a 'verse' slide with
  // neither part gets layout 'verse' and a payload from its content and reference. A 'media' slide
  // without a layout gets none inferred, so the result is undefined.
  if (slide.layout && slide.payload) return slide;

  const layout = slide.layout ?? PresetResolver.inferLayoutFromKind(slide.kind);
  const payload = layout && (slide.payload ?? buildSlidePayload(slide, layout, song));
  return payload ? { ...slide, layout, payload } : undefined;
}
