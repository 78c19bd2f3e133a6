/*
 * Offers fixed opening questions as buttons. The parent gets both label and value: ChatWindow
 * sends the label as the message text and passes the value along as the quick reply.
 */
import { Button } from '@/components/ui';

/**
 * The values are also the React keys, so they must differ from each other.
 */
const QUICK_REPLIES = [
  { label: 'How do I build a service?', value: 'build-service' },
  { label: 'My screens are not working', value: 'fix-screens' },
  { label: "AutoPilot doesn't hear us", value: 'set-up-sound' },
];

/** Opens a conversation for those who don't know how to ask. */
export function ChatQuickReplies({ onPick }: { onPick(label: string, value: string): void }) {
  return (
    <div data-tour="helpdrawer.quick-replies" className="flex flex-wrap justify-center gap-2">
      {QUICK_REPLIES.map(({ label, value }) => (
        <Button
          key={value}
          size="sm"
          variant="secondary"
          className="rounded-full"
          onClick={() => onPick(label, value)}
        >
          {label}
        </Button>
      ))}
    </div>
  );
}
