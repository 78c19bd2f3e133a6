/*
 * Turns a row of the timeline into the slide that goes to the screens, or into null with a logged
 * reason for most refusals. A child row first takes its position and song details from its group,
 * while a standalone slide is converted as it is. Media, verses and bare presets leave early; what
 * remains must have a preset and a supported layout.
 */
import type { LiveSlide } from '@shared/frames/liveSlide';
import { isPresetFileId } from '@shared/presets/document';
import { LAYOUTS_BY_CATEGORY } from '@shared/presets/layouts/layoutIds';
import { titleOnScreens } from '@shared/timeline/copyMark';
import type { GroupV3 } from '@shared/timeline/group';
import type { Groups } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { isSongKind, isSongTitleSlide } from '@shared/timeline/slideKinds';
import { isRecord } from '@shared/utils/isRecord';
import { PresetResolver } from '@/stores/presets/presetResolver';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import type { Presentable, SlideRow } from '@/utils/timeline/navigation/projection';

/**
 * Besides the layouts listed by category, the plain name "scripture" is accepted.
 */
const SUPPORTED_LAYOUTS = new Set<string>([...Object.values(LAYOUTS_BY_CATEGORY).flat(), 'scripture']);
const TEXT_KINDS = new Set<SlideV3['kind']>(['slide', 'plain-text', 'passage']);

const logger = createRendererLogger('navigationPresenter');

/** Null for a row that cannot be presented, as a group's header cannot. Never rejects. */
export async function convertToLiveSlide(item: Presentable): Promise<LiveSlide | null> {
  if (item.isGroupHeader) return null;

  try {
    return item.isChild
      ? convertChild(item, useUnifiedStore.getState().timeline.groups)
      : convertSlide(item.originalSlide);
  } catch (error) {
    const context = { stage: 'Converter.exception', key: item.key, slideId: item.slideId, kind: item.kind };
    logger.error('navigationPresenter: Error converting to LiveSlide', error, context);
    return null;
  }
}

function convertChild({ originalSlide, groupId = '', kind }: SlideRow, groups: Groups): LiveSlide | null {
  const group = groups.get(groupId);
  if (!group) {
    logger.warn('navigationPresenter: Parent group not found:', { groupId });
    return null;
  }

  // Positions count from 1: the third of five children gets `slideIndex` 3 and `totalSlides` 5. An
  // id that the group does not list gets 0, as `indexOf` gives -1. The slide in the store is not
  // changed, since this is a new object.
  const child: SlideV3 = {
    ...originalSlide,
    parentId: group.id,
    slideIndex: group.childIds.indexOf(originalSlide.id) + 1,
    metadata: { ...originalSlide.metadata, totalSlides: group.childIds.length },
  };

  // A media child of a song keeps its own kind and goes on to `convertSlide`, because `songSlide`
  // would turn it into a title or lyrics.
  if (isSongKind(kind) && child.kind !== 'media') return songSlide(child, group);
  // The layout is filled in first, since `issueOf` refuses a slide without one.
  return convertSlide({ ...child, layout: layoutOf(child) });
}

function songSlide(child: SlideV3, { title, songMetadata: song }: GroupV3): LiveSlide {
  // The kind is settled before the layout, so a layout that has to be inferred follows from
  // "songTitle" or "songLyrics" and not from the child's earlier kind.
  const kind = isSongTitleSlide(child) ? 'songTitle' : 'songLyrics';
  return {
    ...child,
    kind,
    title: titleOnScreens(title),
    layout: layoutOf({ ...child, kind }),
    subtitle: song?.artist,
    songNumber: song?.songNumber,
    copyright: song?.copyright,
    ccli: song?.ccli,
  };
}

function convertSlide(slide: SlideV3): LiveSlide | null {
  const { kind, originalType, title, content } = slide;

  // Media returns before the checks for preset and layout, so it needs neither. `originalMediaId`
  // keeps the library id by which the pipeline can look up a broken path.
  if (kind === 'media') return { ...slide, originalMediaId: slide.mediaId };
  if (kind === 'verse' || originalType === 'VERSE') {
    return { ...slide, kind: 'verse', layout: layoutOf(slide) };
  }
  // A preset without any text can only be shown if its id is that of a preset file. One with a
  // title or content goes on and ends as an ordinary "slide".
  if (kind === 'preset' && !content && !title) return isPresetFileId(slide.presetId) ? slide : null;

  // A kind outside `TEXT_KINDS` is still accepted when it has a title or content to show.
  if (!TEXT_KINDS.has(kind) && !content && !title) {
    logger.warn('navigationPresenter: Unknown slide type', { kind, originalType });
    return null;
  }

  const issue = issueOf(slide);
  if (issue) {
    logger.warn(`Slide "${slide.id}" ${issue}.`);
    return null;
  }

  return { ...slide, kind: kind === 'passage' || isSongKind(kind) ? kind : 'slide' };
}

function layoutOf(slide: SlideV3): string | undefined {
  // The slide's own layout comes first, then its payload's, then one inferred from its kind. An
  // empty string counts as no layout, because of `||`.
  return slide.layout || slide.payload?.layout || PresetResolver.inferLayoutFromKind(slide.kind);
}

function issueOf({ presetId, layout, metadata }: SlideV3): string | null {
  if (!presetId) return 'is missing presetId';
  if (!layout) return 'is missing layout';
  if (!SUPPORTED_LAYOUTS.has(layout)) return `has unsupported layout "${layout}"`;
  // A missing `contentDocument` is fine; one that is present must be a record.
  return metadata?.contentDocument && !isRecord(metadata.contentDocument)
    ? 'has an invalid contentDocument'
    : null;
}
