/*
 * Draws one collapsible block of settings: a heading button over a body that folds away. The first
 * open state comes from readSectionOpen under the section's id, and each toggle stores the new
 * state under the same id, so two sections sharing an id would share their memory. A lazy body is
 * held back until the section has been open once.
 */
import { ChevronRight } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { cn, Disclosure, Icon } from '@/components/ui';
import { readSectionOpen, storeSectionOpen } from '@/utils/sundayPosts/editor/editorPreferences';

interface StyleSectionProps {
  id: string;
  title: string;
  /** What is chosen in it now. */
  value?: string;
  /** Its content is made when it is first opened. */
  lazy?: boolean;
  dataTour: string;
  children: ReactNode;
}

/** One thing of the picture that can be changed. It stays open, or closed, from post to post. */
export function StyleSection({ id, title, value, lazy = false, dataTour, children }: StyleSectionProps) {
  const [isOpen, setOpen] = useState(() => readSectionOpen(id));
  // Goes from false to true and never back, so the children of a lazy body are still passed to
  // Disclosure after the section closes again. A section stored as open starts with true and
  // builds its body at once.
  const [wasOpened, setOpened] = useState(isOpen);
  const bodyId = useId();
  const valueId = useId();

  function toggle() {
    setOpen(!isOpen);
    setOpened(true);
    storeSectionOpen(id, !isOpen);
  }

  return (
    <section className="border-b">
      <h3>
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={bodyId}
          aria-describedby={value ? valueId : undefined}
          data-tour={dataTour}
          onClick={toggle}
          className="flex h-10 w-full items-center gap-1.5 px-3 text-left text-control font-medium hover:bg-hover"
        >
          <Icon
            icon={ChevronRight}
            size={14}
            color="tertiary"
            className={cn('transition-transform duration-(--anim-fast)', isOpen && 'rotate-90')}
          />
          <span className="shrink-0">{title}</span>
          {value && (
            <span id={valueId} className="ml-auto truncate pl-2 text-caption font-normal text-tertiary">
              {value}
            </span>
          )}
        </button>
      </h3>
      <Disclosure id={bodyId} open={isOpen}>
        <div className="px-3 pt-1 pb-3">{(!lazy || wasOpened) && children}</div>
      </Disclosure>
    </section>
  );
}
