import { HUMAN_CHECK_PATH, humanCheckSchema } from '@cloud/assistant';
import { useEffect, useRef } from 'react';
import { webPage } from '@/services/account/webApi';
import { useChatStore } from '@/stores/assistant/chatStore';

/**
 * The web site's check that a person is there. It runs in a frame of its own, out of reach of the workspace, and only
 * ever hands over a token.
 */
export function HumanCheck() {
  const frameRef = useRef<HTMLIFrameElement>(null);
  const key = window.appAPI.cloudSettings?.humanCheckKey;

  useEffect(() => {
    function receive({ source, origin, data }: MessageEvent): void {
      const isOurs = source === frameRef.current?.contentWindow && origin === URL.parse(webPage('/'))?.origin;
      const answer = humanCheckSchema.safeParse(data);
      if (isOurs && answer.success) useChatStore.setState({ humanCheckToken: answer.data.token });
    }
    window.addEventListener('message', receive);
    return () => window.removeEventListener('message', receive);
  }, []);

  if (!key) {
    return (
      <p role="alert" className="px-3 pb-2 text-control text-secondary">
        Wrenna can't take messages here right now. You can report a problem in Help.
      </p>
    );
  }
  return (
    <div className="px-3 pb-2">
      <p className="mb-2 text-control text-secondary">Show us that you're a person, then send it again.</p>
      <iframe
        ref={frameRef}
        title="Check that you're a person"
        src={`${webPage(HUMAN_CHECK_PATH)}?key=${encodeURIComponent(key)}`}
        sandbox="allow-scripts allow-same-origin"
        className="h-40 w-full rounded-md border border-default"
      />
    </div>
  );
}
