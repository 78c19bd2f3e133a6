/*
 * Turns the media counts of a service into a title, detail lines, a standing and whether a
 * download can be offered. The first state that applies wins: missing files, then lost ones, then
 * a cloud list still pending, then ready. Lost files are still told of in the details when others
 * are missing.
 */
import type { MediaReadiness } from '@shared/sync/media';
import { countOf } from '@shared/utils/countOf';
import { formatByteSize } from '@shared/utils/formatByteSize';

const NAMED = 4;

export interface MediaReadinessText {
  title: string;
  details: string[];
  standing: 'ready' | 'checking' | 'warning';
  canDownload: boolean;
}

/** What the operator is told of the photos and videos of the service. `checkedAt` is a time of day. */
export function describeMediaReadiness(
  { missing, missingCount, missingBytes, withoutRoomCount, unavailableIds, cloudListPending }: MediaReadiness,
  checkedAt: string,
): MediaReadinessText {
  const lost = unavailableIds.length;
  const lostText = `${countOf(lost, 'file')} for this service can't be found on this computer or in the cloud. Replace or remove ${lost === 1 ? 'that slide, or change its design' : 'those slides, or change their designs'}.`;

  if (missingCount > 0) {
    // Names come from the list but the remainder from the count, so with 6 missing and 4 named the
    // line ends in "and 2 more".
    const names = missing.slice(0, NAMED).map(({ title }) => title || 'Untitled');
    const rest = missingCount - names.length;
    // With 5 missing and 2 without room, the title tells of 3 coming down and the details open
    // with the 2 that don't fit. If none has room, that sentence becomes the title and is not
    // repeated below.
    const coming = missingCount - withoutRoomCount;
    const roomText = `${countOf(withoutRoomCount, "file doesn't", "files don't")} fit.`;
    return {
      title: coming > 0 ? `${countOf(coming, 'file is', 'files are')} still coming down.` : roomText,
      details: [
        ...(coming > 0 && withoutRoomCount > 0 ? [roomText] : []),
        ...(withoutRoomCount > 0 ? ['Free some space on this computer.'] : []),
        `${formatByteSize(missingBytes)} left.`,
        `${names.join(', ')}${rest > 0 ? ` and ${rest} more` : ''}`,
        ...(lost > 0 ? [lostText] : []),
      ],
      standing: 'warning',
      canDownload: true,
    };
  }
  if (lost > 0) {
    return { title: 'Some files are missing.', details: [lostText], standing: 'warning', canDownload: false };
  }
  // This must come before the ready answer, which would otherwise be given while the cloud's list
  // is still awaited.
  if (cloudListPending) {
    const title = 'Checking the cloud for this service.';
    return { title, details: [], standing: 'checking', canDownload: false };
  }
  return {
    title: 'Everything for this service is on this computer.',
    details: [`Checked at ${checkedAt}.`],
    standing: 'ready',
    canDownload: false,
  };
}
