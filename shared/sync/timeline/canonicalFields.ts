import { isLicensedTranslation } from '../../bible/capabilities';
import type { GroupV3 } from '../../timeline/group';
import { isPointerRole } from '../../timeline/payload';
import type { SlideV3 } from '../../timeline/slide';
import { isScriptureKind } from '../../timeline/slideKinds';
import { isRecord } from '../../utils/isRecord';

// What of a service travels to the cloud. Each field is named here, so that a new one stays out until it is added. A
// field belongs in the list only when the local save keeps it, and when the receiving computer cannot work it out.

export type CanonicalFields = Record<string, unknown>;

const isText = (value: unknown) => typeof value === 'string';
const isNonEmptyText = (value: unknown) => typeof value === 'string' && value !== '';
const isNumber = (value: unknown) => typeof value === 'number';
const isFlag = (value: unknown) => typeof value === 'boolean';
const isTrue = (value: unknown) => value === true;

/** An empty one is left out, since the local save reads it back as none. */
const SLIDE_TEXTS = [
  'kind',
  'presetId',
  'title',
  'subtitle',
  'songNumber',
  'copyright',
  'ccli',
  'ref',
  'version',
  'versionLabel',
  'translationSource',
  'mediaType',
  'relPath',
  'mediaId',
  'layout',
  'variantSlot',
  'originalType',
  'resolvedTitle',
];

const SONG_TEXTS = ['songNumber', 'copyright', 'songId', 'artist', 'ccli', 'versionId', 'versionName'];

/** `path` is the slide's place in the service, for the message of a failure. */
export function canonicalSlide(slide: SlideV3, path: string): CanonicalFields {
  const isWithheld = slideIsLicensedScripture(slide);

  return {
    ...pick(slide, SLIDE_TEXTS, isNonEmptyText),
    ...pick(slide, ['loopVideo'], isFlag),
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
    ...pick(payload, ['type', 'layout'], isText),
    fields: Array.isArray(fields)
      ? fields.map((field, index) => {
          if (!isRecord(field)) {
            throw new Error(`canonicalizeTimeline: expected an object at "${path}.payload.fields[${index}]"`);
          }
          return isWithheld && !isPointerRole(field.role)
            ? { ...pick(field, ['role'], isText), textOmitted: true }
            : pick(field, ['role', 'text'], isText);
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
    ...pick(metadata, ['isTitleSlide', 'preferQuoteRole', 'isMultiBar'], isFlag),
    ...pick(metadata, ['sectionName', 'primaryType', 'artist'], isText),
    ...pick(metadata, ['keepOnThisComputer'], isTrue),
    ...pick(metadata, ['sectionId', 'sourceDeckId'], isNonEmptyText),
    ...(!isWithheld && pick(metadata, ['lyricLines'], Array.isArray)),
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
    ...pick(group, ['kind', 'presetId'], isText),
    ...pick(group, ['sourceDeckId'], isNonEmptyText),
    title: group.customTitle || group.title || '',
    childIds,
    songMetadata: isRecord(songMetadata)
      ? { ...pick(songMetadata, SONG_TEXTS, isText), ...pick(songMetadata, ['needsLabelWarning'], isTrue) }
      : undefined,
    loopSettings: isRecord(loopSettings) ? canonicalLoopSettings(loopSettings) : undefined,
  };
}

function canonicalLoopSettings(settings: CanonicalFields): CanonicalFields {
  const { childOverrides } = settings;

  return {
    ...pick(settings, ['enabled'], isFlag),
    ...pick(settings, ['durationMs'], isNumber),
    ...pick(settings, ['videoBehavior'], isText),
    childOverrides: isRecord(childOverrides)
      ? Object.fromEntries(
          Object.entries(childOverrides).flatMap(([childId, override]) =>
            isRecord(override)
              ? [
                  [
                    childId,
                    { ...pick(override, ['durationMs'], isNumber), ...pick(override, ['skip'], isFlag) },
                  ],
                ]
              : [],
          ),
        )
      : undefined,
  };
}

function pick(
  record: object,
  names: readonly string[],
  isKept: (value: unknown) => boolean,
): CanonicalFields {
  const picked: CanonicalFields = {};
  for (const name of names) {
    const value: unknown = Reflect.get(record, name);
    if (isKept(value)) picked[name] = value;
  }
  return picked;
}
