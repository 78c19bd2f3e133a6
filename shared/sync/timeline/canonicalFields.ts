import { isLicensedTranslation } from '../../bible/capabilities';
import type { GroupLoopSettings, GroupV3, SongMetadata } from '../../timeline/group';
import { isPointerRole } from '../../timeline/payload';
import type { SlideV3 } from '../../timeline/slide';
import { isScriptureKind } from '../../timeline/slideKinds';
import { isRecord } from '../../utils/isRecord';

// What of a service travels to the cloud. A field does only when the local save keeps it, and when the receiving computer
// cannot work it out.

export type CanonicalFields = Record<string, unknown>;

/** What the value of each field must be to travel. `null` leaves a field here, or to the code that builds it. */
type Fields<Names extends string> = Record<Names, ((value: unknown) => boolean) | null>;

const isText = (value: unknown) => typeof value === 'string';
const isNonEmptyText = (value: unknown) => typeof value === 'string' && value !== '';
const isNumber = (value: unknown) => typeof value === 'number';
const isFlag = (value: unknown) => typeof value === 'boolean';
const isTrue = (value: unknown) => value === true;

/** An empty text is left out, since the local save reads it back as none. */
const SLIDE: Fields<keyof SlideV3> = {
  kind: isNonEmptyText,
  presetId: isNonEmptyText,
  title: isNonEmptyText,
  subtitle: isNonEmptyText,
  songNumber: isNonEmptyText,
  copyright: isNonEmptyText,
  ccli: isNonEmptyText,
  ref: isNonEmptyText,
  version: isNonEmptyText,
  versionLabel: isNonEmptyText,
  translationSource: isNonEmptyText,
  mediaType: isNonEmptyText,
  relPath: isNonEmptyText,
  mediaId: isNonEmptyText,
  loopVideo: isFlag,
  layout: isNonEmptyText,
  variantSlot: isNonEmptyText,
  originalType: isNonEmptyText,
  resolvedTitle: isNonEmptyText,
  // Built below.
  content: null,
  textOmitted: null,
  payload: null,
  metadata: null,
  // Told by the slide's place in the body.
  id: null,
  parentId: null,
  slideIndex: null,
  // Of this computer alone.
  resolvedPresetId: null,
  thumbnailUrl: null,
  fit: null,
  rotation: null,
  createdAt: null,
  updatedAt: null,
  type: null,
  quote: null,
  parentGroupId: null,
  speakerNotes: null,
  mergedData: null,
};

const GROUP: Fields<keyof GroupV3> = {
  kind: isText,
  presetId: isText,
  sourceDeckId: isNonEmptyText,
  // Built below.
  title: null,
  customTitle: null,
  childIds: null,
  songMetadata: null,
  loopSettings: null,
  // Told by the group's place in the body.
  id: null,
  type: null,
  totalSlides: null,
  // Of this computer alone.
  isExpanded: null,
  renderChildren: null,
  animationPhase: null,
  fontCalculation: null,
  isLocked: null,
};

const SONG: Fields<keyof SongMetadata> = {
  songId: isText,
  songNumber: isText,
  copyright: isText,
  artist: isText,
  ccli: isText,
  versionId: isText,
  versionName: isText,
  needsLabelWarning: isTrue,
};

const LOOP: Fields<keyof GroupLoopSettings> = {
  enabled: isFlag,
  durationMs: isNumber,
  videoBehavior: isText,
  childOverrides: null,
  wasPlaying: null,
};

/** Few of these travel: most are copies of the slide's fields, or made again from its deck. */
const METADATA = {
  isTitleSlide: isFlag,
  preferQuoteRole: isFlag,
  isMultiBar: isFlag,
  sectionName: isText,
  primaryType: isText,
  artist: isText,
  keepOnThisComputer: isTrue,
  sectionId: isNonEmptyText,
  sourceDeckId: isNonEmptyText,
};

/** `path` is the slide's place in the service, for the message of a failure. */
export function canonicalSlide(slide: SlideV3, path: string): CanonicalFields {
  const isWithheld = slideIsLicensedScripture(slide);

  return {
    ...pick(slide, SLIDE),
    content: isWithheld ? undefined : slide.content || undefined,
    textOmitted: isWithheld || undefined,
    payload: isRecord(slide.payload) ? canonicalPayload(slide.payload, isWithheld, path) : undefined,
    metadata: isRecord(slide.metadata) ? canonicalMetadata(slide.metadata, isWithheld, path) : undefined,
  };
}

/** Verse text that is only on loan, or that a church imported for itself, stays on the computer that has it. */
function slideIsLicensedScripture(slide: SlideV3): boolean {
  if (slide.metadata?.keepOnThisComputer === true) return true;

  const isScripture = Boolean(slide.ref?.trim()) || isScriptureKind(slide.kind);
  return isScripture && isLicensedTranslation(slide.version, slide.translationSource);
}

function canonicalPayload(payload: CanonicalFields, isWithheld: boolean, path: string): CanonicalFields {
  const { fields } = payload;

  return {
    ...pick(payload, { type: isText, layout: isText }),
    fields: Array.isArray(fields)
      ? fields.map((field, index) => {
          if (!isRecord(field)) {
            throw new Error(`canonicalizeTimeline: expected an object at "${path}.payload.fields[${index}]"`);
          }
          return isWithheld && !isPointerRole(field.role)
            ? { ...pick(field, { role: isText }), textOmitted: true }
            : pick(field, { role: isText, text: isText });
        })
      : undefined,
  };
}

/**
 * Left out when nothing of it travels: the local save drops an empty one, and refreshing a verse may add one that
 * holds only a date. Either would make the same service look changed.
 */
function canonicalMetadata(
  metadata: CanonicalFields,
  isWithheld: boolean,
  path: string,
): CanonicalFields | undefined {
  const kept = {
    ...pick(metadata, METADATA),
    ...(!isWithheld && pick(metadata, { lyricLines: Array.isArray })),
  };

  const badLine = Array.isArray(kept.lyricLines) ? kept.lyricLines.findIndex((line) => !isText(line)) : -1;
  if (badLine >= 0) {
    throw new Error(`canonicalizeTimeline: expected a string at "${path}.metadata.lyricLines[${badLine}]"`);
  }
  return Object.keys(kept).length > 0 ? kept : undefined;
}

export function canonicalGroup(group: GroupV3, childIds: readonly string[]): CanonicalFields {
  const { songMetadata, loopSettings } = group;

  return {
    ...pick(group, GROUP),
    title: group.customTitle || group.title || '',
    childIds,
    songMetadata: isRecord(songMetadata) ? pick(songMetadata, SONG) : undefined,
    loopSettings: isRecord(loopSettings) ? canonicalLoopSettings(loopSettings) : undefined,
  };
}

function canonicalLoopSettings(settings: CanonicalFields): CanonicalFields {
  const { childOverrides } = settings;

  return {
    ...pick(settings, LOOP),
    childOverrides: isRecord(childOverrides)
      ? Object.fromEntries(
          Object.entries(childOverrides).flatMap(([childId, override]) =>
            isRecord(override) ? [[childId, pick(override, { durationMs: isNumber, skip: isFlag })]] : [],
          ),
        )
      : undefined,
  };
}

function pick(record: object, fields: Fields<string>): CanonicalFields {
  const picked: CanonicalFields = {};
  for (const [name, travels] of Object.entries(fields)) {
    const value: unknown = Reflect.get(record, name);
    if (travels?.(value)) picked[name] = value;
  }
  return picked;
}
