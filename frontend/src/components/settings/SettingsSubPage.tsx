/*
 * Lays out a page that replaces a settings tab, with a back button and a title above the caller's
 * content. On mount it brings the header into view and moves the focus to the title.
 */
import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { Button, SettingsPanelStack } from '@/components/ui';

interface SettingsSubPageProps {
  title: string;
  backAnchor?: string;
  onBack(): void;
  children: ReactNode;
}

/** A page that takes the place of the General tab. */
export function SettingsSubPage({ title, backAnchor, onBack, children }: SettingsSubPageProps) {
  const header = useRef<HTMLDivElement>(null);
  const heading = useRef<HTMLHeadingElement>(null);

  useEffect(() => {
    // The tab was scrolled down to the button that opened this page.
    header.current?.scrollIntoView({ block: 'end' });
    // The button that opened the page is gone by now, so the focus needs a new home. The heading's
    // `tabIndex` of -1 lets code focus it without adding a Tab stop.
    heading.current?.focus();
  }, []);

  return (
    <SettingsPanelStack className="gap-5 pt-4">
      <div ref={header} className="flex flex-col items-start gap-1">
        <Button
          size="sm"
          variant="text"
          icon={ArrowLeft}
          className="-ml-2.5"
          aria-label="Back to General"
          data-tour={backAnchor}
          onClick={onBack}
        >
          General
        </Button>
        <h3 ref={heading} tabIndex={-1} className="text-h4 font-semibold outline-none">
          {title}
        </h3>
      </div>
      {children}
    </SettingsPanelStack>
  );
}
