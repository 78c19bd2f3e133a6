import { isSamePassage } from '@shared/bible/referenceParser';
import type { SlideV3, TranslationSource } from '@shared/timeline/slide';
import { isScriptureKind, lacksWords } from '@shared/timeline/slideKinds';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { nearestSlide } from '@/utils/autopilot/nearestSlide';
import { citationCovers } from '@/utils/autopilot/scriptureRefs';
import { type NavigationKey, presentKeyOfSlide } from './navigation/keys';

export interface ReferenceMatch {
  text: string;
  version?: string;
  copyright?: string;
  translationSource?: TranslationSource;
  presetId: string;
  slideId: string;
  navigationKey: NavigationKey;
}

type CitingSlide = Pick<SlideV3, 'kind' | 'layout' | 'ref' | 'subtitle' | 'metadata'>;

const isAuthored = ({ kind }: CitingSlide) => kind === 'passage' || kind === 'slide';

/** Where each kind of slide cites a passage that it shows, best kind first. */
const PASSES: ((slide: CitingSlide) => (string | undefined)[])[] = [
  (slide) => (slide.kind === 'verse' ? [slide.ref] : []),
  // A sermon's title slide names its text, and shows none of it.
  (slide) =>
    isAuthored(slide) && slide.layout !== 'title'
      ? [slide.ref, slide.subtitle, slide.metadata?.reference]
      : [],
  (slide) => (slide.kind === 'verse' || isAuthored(slide) ? [] : [slide.metadata?.reference]),
];

/**
 * The slide already in the service that shows a reference, the nearest to the one that the service has reached. One whose
 * words are missing shows nothing yet.
 */
export function findTimelineSlideForReference(
  reference: string,
  timeline: TimelineV3,
  reached?: SlideV3,
): ReferenceMatch | null {
  for (const citationsOf of PASSES) {
    const matches = [...timeline.slides.values()].filter(
      (candidate) => !lacksWords(candidate) && citationsOf(candidate).some((text) => cites(text, reference)),
    );
    const slide = nearestSlide(matches, reached, timeline);
    if (!slide) continue;

    const { id: slideId, version, copyright, translationSource, presetId } = slide;
    return {
      text: slide.content ?? '',
      version,
      copyright,
      translationSource,
      presetId,
      slideId,
      navigationKey: presentKeyOfSlide(slide),
    };
  }
  return null;
}

/** Whether a slide has the words of a reference, by itself or within a longer passage. */
export function showsReference(slide: CitingSlide, reference: string): boolean {
  if (slide.layout === 'title') return false;
  if (isScriptureKind(slide.kind) && citationCovers(slide.ref, reference)) return true;
  return PASSES.some((citationsOf) => citationsOf(slide).some((text) => cites(text, reference)));
}

function cites(citation: string | undefined, reference: string): boolean {
  const [text, wanted] = [tidy(citation ?? ''), tidy(reference)];
  if (!text || !wanted) return false;

  const beginsWithIt = text.startsWith(wanted) && /^(?:$|[- (])/.test(text.slice(wanted.length));
  return beginsWithIt || isSamePassage(text, wanted);
}

function tidy(text: string): string {
  return text.trim().toLowerCase().replace(/\s+/g, ' ').replace(/[–—]/g, '-');
}
