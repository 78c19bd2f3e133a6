import type { SlideV3 } from '../timeline/slide';
import { isScriptureKind } from '../timeline/slideKinds';
import { isOnlineLicensedText } from './capabilities';
import { type LicensedTextRemovalPolicy, policyCovers } from './removalPolicy';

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
