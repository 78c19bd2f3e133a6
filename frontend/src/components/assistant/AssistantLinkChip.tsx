/*
 * Shows a link from the assistant as a pill that opens through `openAssistantLink`; a long title
 * is cut short, and the full address is in the tooltip.
 */
import { ExternalLink } from 'lucide-react';
import { Button } from '@/components/ui';
import { openAssistantLink } from '@/services/assistant/openAssistantLink';
import type { LinkChip } from '@/utils/assistant/chat';

export function AssistantLinkChip({ chip: { title, url } }: { chip: LinkChip }) {
  return (
    <Button
      size="sm"
      variant="secondary"
      rightIcon={ExternalLink}
      title={url}
      className="max-w-full rounded-full"
      onClick={() => void openAssistantLink(url)}
    >
      <span className="truncate">{title}</span>
    </Button>
  );
}
