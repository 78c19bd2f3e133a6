/*
 * Lists ready-made questions, each folding out to numbered steps. They start folded while the app
 * is online and unfolded while it is offline.
 */
import { CollapsibleSection } from '@/components/ui';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { QUICK_HELP_ANSWERS } from '@/utils/guides/quickHelp';

/** Opens its answers by itself where nothing else can answer. */
export function QuickHelpSection() {
  // The flag is also part of each section's key. Going offline turns the key `x-true` into
  // `x-false`, so React mounts a new section and `defaultOpen` applies again; with a plain id as
  // key, the sections already mounted would keep the state they had.
  const isOnline = useOnlineStatusStore((status) => status.isOnline);

  return (
    <section data-tour="helpdrawer.quick-help" className="flex flex-col gap-2">
      <h3 className="text-small font-semibold">Quick help</h3>
      {!isOnline && <p className="text-control text-secondary">You're offline. These answers still work.</p>}
      {QUICK_HELP_ANSWERS.map(({ id, question, steps }) => (
        <CollapsibleSection
          key={`${id}-${isOnline}`}
          id={`quick-help-${id}`}
          variant="card"
          title={question}
          defaultOpen={!isOnline}
        >
          <ol className="flex list-decimal flex-col gap-1.5 py-3 pr-2 pl-8 text-control text-secondary">
            {steps.map((step) => (
              <li key={step}>{step}</li>
            ))}
          </ol>
        </CollapsibleSection>
      ))}
    </section>
  );
}
