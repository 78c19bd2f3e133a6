import { parseReference } from '@shared/bible/referenceParser';
import { createSlideContent } from '@shared/presets/content/contentFactories';
import { contentToPayload } from '@shared/timeline/contentToPayload';
import { bibleTextService } from '@/services/bible/bibleTextService';
import { passageCardItems } from '@/services/bible/verseCardItems';
import { browserItemToSlideData } from '@/services/timeline/drops/browserItemToSlideData';
import { buildScriptureGroup } from '@/services/timeline/drops/buildScriptureGroup';
import { slideFromDropData } from '@/services/timeline/drops/slideFromDropData';
import { getEffectivePresetId } from '@/stores/presets/effectivePreset';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { ScanMatch } from '@/utils/phone/matchScannedItem';
import { isScriptureGroupItem } from '@/utils/timeline/drag/dropSlideData';

const timeline = () => useUnifiedStore.getState().timeline;
const end = () => timeline().timelineOrder.length;

/**
 * Adds a printed line to the end of the service, unless it is `isStopped` before its words have come. Answers the id of
 * what was added, or nothing when it could not be.
 */
export function importScannedItem(
  match: ScanMatch,
  title: string,
  isStopped: () => boolean,
): Promise<string | undefined> {
  if (match.kind === 'song') {
    const { song } = match;
    return timeline().createSongGroup({ ...song, presetId: song.defaultPreset }, end());
  }
  return match.kind === 'verse' ? importVerses(match.reference, isStopped) : importTitle(title);
}

async function importVerses(reference: string, isStopped: () => boolean): Promise<string | undefined> {
  const parsed = parseReference(reference);
  if (!parsed.success) return undefined;

  const places = [parsed.reference, ...parsed.reference.others];
  const passage = await bibleTextService.fetchPassageVerses(reference);
  const [item] = passage.ok ? passageCardItems(places, passage.verse) : [];
  if (!item) return undefined;

  const data = browserItemToSlideData({ item, sourceType: 'phone' });
  if (isScriptureGroupItem(data)) {
    const { group, children } = await buildScriptureGroup(data);
    if (isStopped()) return undefined;
    return timeline().insertGroupWithChildren(group, children, end());
  }

  const slide = slideFromDropData(data);
  return slide && !isStopped() ? timeline().insertSlide(slide, end()) : undefined;
}

async function importTitle(scanned: string): Promise<string | undefined> {
  const title = scanned || 'Untitled';

  return timeline().insertSlide(
    {
      id: crypto.randomUUID(),
      kind: 'slide',
      originalType: 'SLIDE',
      title,
      content: title,
      presetId: getEffectivePresetId('slide'),
      layout: 'title',
      payload: contentToPayload(createSlideContent({ title }), 'title') ?? undefined,
    },
    end(),
  );
}
