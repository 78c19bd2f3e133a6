import type { SlideV3 } from '../timeline/slide';
import { isScriptureKind } from '../timeline/slideKinds';
import { withoutUndefined } from '../utils/withoutUndefined';
import { isOnlineLicensedText } from './capabilities';
import { markTextRemoved } from './fetchDate';
import { type LicensedTextRemovalPolicy, policyCovers } from './removalPolicy';
import { dropText, rewriteMetadataTexts } from './textWalk';

type ScriptureFacts = Pick<SlideV3, 'ref' | 'version' | 'translationSource' | 'metadata'> & { kind: string };

/** Text that a church imported is its own: it could not be downloaded again if the key were lost. */
export function slideHoldsOnlineLicensedText(slide: ScriptureFacts): boolean {
  return (
    (Boolean(slide.ref) || isScriptureKind(slide.kind)) &&
    isOnlineLicensedText(slide.version, slide.translationSource) &&
    slide.metadata?.keepOnThisComputer !== true
  );
}

export function slideTextMustGo(slide: ScriptureFacts, policy: LicensedTextRemovalPolicy): boolean {
  return slideHoldsOnlineLicensedText(slide) && policyCovers(policy, slide.version);
}

/** What changes on an open slide whose text must go: it keeps what only names the text. */
export function textRemovalOf({ metadata, payload }: SlideV3): Partial<SlideV3> {
  const stripped = structuredClone({ ...metadata, payload });
  rewriteMetadataTexts(stripped, dropText);
  const { payload: strippedPayload, ...rest } = stripped;

  return {
    content: undefined,
    payload: strippedPayload,
    metadata: withoutUndefined(markTextRemoved(rest)),
  };
}
