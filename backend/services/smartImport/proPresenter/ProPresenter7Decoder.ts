import { ProtoMessage } from '../formats/protobuf';
import { createRepeatGuard } from '../formats/readLimits';
import { stripRtfToLines } from '../formats/stripRtf';
import type { LabelledSlide } from '../rules/labelledSlides';
import { resolveGroupSections } from './groupSections';

// The field numbers that lead from a presentation down to its words. Styling is never read.
const PRESENTATION = { name: 3, category: 6, cueGroups: 12, cues: 13, ccli: 14, bibleReference: 15 };
const CCLI = { author: 1, artistCredits: 2, publisher: 4, copyrightYear: 5, songNumber: 6 };
const CUE_GROUP = { group: 1, cueIds: 2 };
const GROUP = { name: 2 };
const CUE = { uuid: 1, name: 2, actions: 10 };
const ACTION = { slide: 23 };
const ACTION_SLIDE = { presentation: 2 };
const PRESENTATION_SLIDE = { baseSlide: 1 };
const BASE_SLIDE = { elements: 1 };
const SLIDE_ELEMENT = { element: 1 };
const ELEMENT = { name: 2, text: 13, hidden: 16 };
const TEXT = { rtf: 5 };
const UUID = { string: 1 };

/** Text boxes that hold credits and captions, never lyrics. */
const DECORATOR_NAME = /(top|bottom|left|right)\s*corner|copyright|ccli|footer|slide number|logo|watermark/i;

/** The content of a `.pro` file. Damaged bytes give fewer slides or none; it throws only over a read limit. */
export function decodePresentation(buffer: Buffer) {
  const presentation = new ProtoMessage(buffer);
  const ccli = presentation.message(PRESENTATION.ccli);

  return {
    isComplete: buffer.length > 0 && presentation.isComplete,
    title: presentation.text(PRESENTATION.name),
    category: presentation.text(PRESENTATION.category),
    hasBibleReference: presentation.bytes(PRESENTATION.bibleReference) !== undefined,
    author: ccli?.text(CCLI.author) ?? ccli?.text(CCLI.artistCredits),
    publisher: ccli?.text(CCLI.publisher),
    copyrightYear: ccli?.uint(CCLI.copyrightYear) || undefined,
    ccliNumber: ccli?.uint(CCLI.songNumber) || undefined,
    groups: groupedSlides(presentation),
  };
}

/** Group by group, and then the cues that no group lists. Arrangements are not read. */
function groupedSlides(presentation: ProtoMessage): LabelledSlide[][] {
  const cues = new Map<string | undefined, LabelledSlide>();
  for (const cue of presentation.messages(PRESENTATION.cues)) {
    const id = cue.message(CUE.uuid)?.text(UUID.string);
    if (id) cues.set(id, { label: cue.text(CUE.name) ?? '', lines: extractCueLines(cue) });
  }

  const groups = presentation.messages(PRESENTATION.cueGroups).map((cueGroup) => ({
    name: cueGroup.message(CUE_GROUP.group)?.text(GROUP.name),
    cueIds: cueGroup.messages(CUE_GROUP.cueIds).map((uuid) => uuid.text(UUID.string)),
  }));
  const grouped = new Set(groups.flatMap(({ cueIds }) => cueIds));
  groups.push({ name: undefined, cueIds: [...cues.keys()].filter((id) => !grouped.has(id)) });

  const guard = createRepeatGuard();
  return groups.map(({ name, cueIds }) => {
    const slides = cueIds.flatMap((id) => cues.get(id) ?? []);
    for (const { label, lines } of slides) guard([label, ...lines]);
    return resolveGroupSections(name, slides);
  });
}

function extractCueLines(cue: ProtoMessage): string[] {
  const boxes = cue
    .messages(CUE.actions)
    .flatMap(
      (action) =>
        action
          .message(ACTION.slide)
          ?.message(ACTION_SLIDE.presentation)
          ?.message(PRESENTATION_SLIDE.baseSlide) ?? [],
    )
    .flatMap((slide) => slide.messages(BASE_SLIDE.elements))
    .flatMap((slideElement) => slideElement.message(SLIDE_ELEMENT.element) ?? [])
    .filter(
      (element) =>
        element.uint(ELEMENT.hidden) !== 1 && !DECORATOR_NAME.test(element.text(ELEMENT.name) ?? ''),
    )
    .map((element) =>
      stripRtfToLines(element.message(ELEMENT.text)?.bytes(TEXT.rtf)?.toString('latin1') ?? ''),
    );

  // A box is often laid over a copy of itself, for a shadow or an outline.
  return [...new Map(boxes.map((lines) => [lines.join(' '), lines])).values()].flat();
}
