/*
 * A full-screen page for a display that waits for its setup. It starts with a general message and
 * changes it as status updates arrive from the app. The display's id stands in the corner when
 * there is one.
 */
import { useEffect, useState } from 'react';

/**
 * The actions that change the message. For any other the lookup gives undefined, and the message
 * on the screen stays.
 */
const STATUS_BY_ACTION = new Map([
  ['configuring', 'Almost ready...'],
  ['startPresenting', 'Ready!'],
]);

/** What a display can show while it is being set up. */
export function IdentifyScreenPage({ displayId }: { displayId?: string }) {
  const [status, setStatus] = useState('Setting up your display...');

  // Subscribes once, when the page appears. What `onStatusUpdate` returns is handed to React as
  // the effect's cleanup, so the arrow must keep returning it. The updater form reads the current
  // message, which a callback made only once couldn't otherwise see.
  useEffect(
    () =>
      window.appAPI.screens.onStatusUpdate(({ action }) =>
        setStatus((current) => STATUS_BY_ACTION.get(action) ?? current),
      ),
    [],
  );

  return (
    <main className="fixed inset-0 flex flex-col items-center justify-center gap-6 bg-black bg-radial from-white/8 to-70% text-white">
      <h1 className="relative animate-fade-in text-[8rem] leading-none font-bold tracking-tight">
        <span className="absolute inset-0 rounded-full bg-accent/50 blur-[80px] motion-safe:animate-skeleton" />
        <span className="relative">Orvane</span>
      </h1>
      <p role="status" className="animate-rise-in text-[2rem] text-white/80 [animation-delay:500ms]">
        {status}
      </p>
      <p className="flex animate-fade-in items-center gap-3 text-h4 text-white/60 [animation-delay:1000ms]">
        <span className="size-2.5 rounded-full bg-accent motion-safe:animate-skeleton" />
        Waiting for configuration from your computer
      </p>
      {displayId && (
        <p className="absolute right-8 bottom-6 animate-fade-in text-small text-white/50 [animation-delay:2000ms]">
          Display ID: {displayId}
        </p>
      )}
    </main>
  );
}
