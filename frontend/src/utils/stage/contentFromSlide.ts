import { isVideoSlide, type LiveSlide } from '@shared/frames/liveSlide';
import type { ConfidenceTarget } from '@shared/presets/document';
import { titleOnScreens } from '@shared/timeline/copyMark';
import type { GroupV3 } from '@shared/timeline/group';
import type { SlideKind, SlideV3 } from '@shared/timeline/slide';
import type { ConfidenceContent } from './confidenceContent';

const TARGET_BY_KIND: Partial<Record<SlideKind, ConfidenceTarget>> = {
  verse: 'verse',
  songTitle: 'song',
  songLyrics: 'song',
  media: 'media',
  slide: 'slide',
  passage: 'slide',
};

/** What follows the live slide: a slide, or a whole group that is about to begin. */
export interface Upcoming {
  slide?: SlideV3;
  group?: GroupV3;
}

export function confidenceTargetType(slide: LiveSlide | null): ConfidenceTarget {
  return (slide && TARGET_BY_KIND[slide.kind]) ?? 'blank';
}

/** A deck's slide without a body of its own repeats its title as its content. */
function bodyOf({ content, subtitle, title }: LiveSlide): string | undefined {
  return (content !== title && content) || subtitle || title;
}

/** A media slide's content stands at its start: the transport's position is laid over it when it is drawn. */
export function contentFromSlide(
  slide: LiveSlide | null,
  upcoming: Upcoming,
  /** The slide's group as it is now: it may have been edited since the slide went live. */
  group?: GroupV3,
): ConfidenceContent {
  const activeType = confidenceTargetType(slide);
  if (!slide || activeType === 'blank') return { activeType: 'blank' };

  const { metadata } = slide;
  const next = upcoming.slide;
  const position = group
    ? { slideNumber: group.childIds.indexOf(slide.id ?? '') + 1, totalSlides: group.childIds.length }
    : {
        slideNumber: slide.slideIndex ?? 1,
        totalSlides: typeof metadata?.totalSlides === 'number' ? metadata.totalSlides : 1,
      };

  switch (activeType) {
    case 'verse': {
      const nextVerse = slide.parentId && next?.parentId === slide.parentId ? next : undefined;
      return {
        activeType,
        reference: slide.ref || slide.title,
        text: slide.content,
        version: slide.versionLabel || slide.version,
        nextReference: nextVerse?.ref,
        nextText: nextVerse?.content,
      };
    }
    case 'song': {
      const title = group ? titleOnScreens(group.title) : slide.title;
      return {
        activeType,
        ...position,
        title,
        lyrics: slide.kind === 'songTitle' ? title : slide.content,
        section: metadata?.sectionLabel,
        nextLyrics: next?.content,
      };
    }
    case 'slide': {
      const { customTitle, title = '' } = upcoming.group ?? {};
      const nextTitle = titleOnScreens(customTitle || title) || next?.title;
      return {
        activeType,
        ...position,
        title: slide.title || slide.resolvedTitle || metadata?.sectionTitle,
        body: bodyOf(slide),
        notes: slide.speakerNotes || metadata?.speakerNotes || metadata?.notes,
        nextTitle,
        nextBody: next?.content || nextTitle,
      };
    }
    case 'media':
      return {
        activeType,
        type: isVideoSlide(slide) ? 'video' : 'image',
        title: slide.title || 'Media',
        url: slide.relPath,
        positionSeconds: 0,
        durationSeconds: 0,
        isPlaying: false,
      };
  }
}
