/*
 * Shows a song section as a coloured chip, either as plain text or as a button with a menu of
 * section types. The chip keeps no state: a chosen type is reported through `onSectionChange` and
 * a press on the warning through `onConfirmLabel`, and the caller must pass the new values back
 * in.
 */
import { formatSectionLabel } from '@shared/song/sectionLabels';
import { SECTION_LABELS, type SectionType } from '@shared/song/sections';
import { ChevronDown, TriangleAlert } from 'lucide-react';
import { cn, IconButton, OptionMenu } from '@/components/ui';
import { sectionColor } from '@/utils/songs/sectionColors';

const CHIP =
  'inline-flex min-w-0 items-center gap-0.5 rounded-xs px-1.5 text-caption font-semibold text-on-color';

/**
 * `Object.keys` returns plain strings; this guard narrows them to section types without a cast.
 */
const isSectionType = (type: string): type is SectionType => type in SECTION_LABELS;

/**
 * Built once when the module loads and shared by the chips. The menu follows the key order of
 * SECTION_LABELS.
 */
const SECTION_OPTIONS = Object.keys(SECTION_LABELS)
  .filter(isSectionType)
  .map((value) => ({
    value,
    label: (
      <span className="flex items-center gap-2">
        <span className="size-2.5 rounded-full" style={{ background: sectionColor(value) }} />
        {SECTION_LABELS[value]}
      </span>
    ),
  }));

interface SectionChipProps {
  section?: SectionType;
  sectionNumber?: number;
  /** A custom label, shown in place of the section's name. */
  label?: string;
  /**
   * Adds the warning button beside the chip, also when the chip is read-only.
   */
  unsure?: boolean;
  readOnly?: boolean;
  /**
   * Makes the chip lower, and has an effect only together with `readOnly`.
   */
  compact?: boolean;
  /**
   * The number is kept only if the current type is picked again: a section numbered 2 then reports
   * 2, while a different type reports undefined.
   */
  onSectionChange?(section: SectionType, sectionNumber?: number): void;
  onConfirmLabel?(): void;
}

export function SectionChip(props: SectionChipProps) {
  const { section, sectionNumber, label, unsure, readOnly, compact, onSectionChange, onConfirmLabel } = props;
  const style = { background: sectionColor(section) };
  // A custom label wins over the section's own name, and "Section" stands in when both are empty.
  const text = (
    <span className="truncate">{label || formatSectionLabel(section, sectionNumber) || 'Section'}</span>
  );

  return (
    <span className="inline-flex max-w-full min-w-0 items-center gap-1">
      {readOnly ? (
        <span style={style} className={cn(CHIP, compact ? 'h-4' : 'h-5')}>
          {text}
        </span>
      ) : (
        <OptionMenu<SectionType | ''>
          ariaLabel="Section type"
          minWidth={160}
          stopPropagation
          value={section ?? ''}
          options={SECTION_OPTIONS}
          onChange={(type) => type && onSectionChange?.(type, type === section ? sectionNumber : undefined)}
          trigger={({ isOpen, triggerRef, toggle }) => (
            <button
              ref={triggerRef}
              type="button"
              aria-haspopup="menu"
              aria-expanded={isOpen}
              onClick={toggle}
              style={style}
              className={cn(CHIP, 'h-5 pr-1 transition hover:brightness-110')}
            >
              {text}
              <ChevronDown size={12} className="shrink-0" />
            </button>
          )}
        />
      )}
      {unsure && (
        <IconButton
          icon={TriangleAlert}
          status="warning"
          size="xs"
          label="Check this section name"
          data-tour="lyriceditor.label-check"
          onClick={(event) => {
            // Keeps the click from also reaching handlers on elements around the chip.
            event.stopPropagation();
            onConfirmLabel?.();
          }}
        />
      )}
    </span>
  );
}
