import { HUMAN_CHECK_PATH, humanCheckSchema } from '@cloud/assistant';
import { useEffect, useEffectEvent, useRef } from 'react';
import { webPage } from '@/services/account/webApi';

/**
 * The web site's check that a person is there. It runs in a frame of its own, out of reach of the workspace, and only
 * ever hands over a token.
 */
export function HumanCheck({ onPassed }: { onPassed(token: string): void }) {
  const frameRef = useRef<HTMLIFrameElement>(null);
  const key = window.appAPI.cloudSettings?.humanCheckKey;

  const receive = useEffectEvent(({ source, origin, data }: MessageEvent) => {
    const isOurs = source === frameRef.current?.contentWindow && origin === URL.parse(webPage('/'))?.origin;
    const answer = humanCheckSchema.safeParse(data);
    if (isOurs && answer.success) onPassed(answer.data.token);
  });
  useEffect(() => {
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
      <p className="mb-2 text-control text-secondary">
        Show us that you're a person, and your message goes out.
      </p>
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
