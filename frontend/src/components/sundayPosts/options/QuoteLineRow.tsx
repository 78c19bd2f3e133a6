/*
 * Chooses what stands under quotes: the church's name, a line from the sermon, or words of its
 * own. The first two are saved on picking, while own words wait until the field is left or Enter
 * is pressed. Until then the choice and the draft live in isChoosing and typed, and quoteLine from
 * the parent remains what is stored.
 */
import { MAX_REFERENCE_CHARS } from '@cloud/sundayPosts';
import { useState } from 'react';
import { DropdownSelect, SettingsRow, TextField } from '@/components/ui';
import { currentChurchName } from '@/services/sundayPosts/churchName';
import { quoteCreditLine } from '@/services/sundayPosts/writing/gatherWeekRequest';
import { useAccountStore } from '@/stores/account/accountStore';
import type { QuoteLine } from '@/utils/sundayPosts/records/postOptions';

const CHOICES = [
  { value: 'church', label: 'Church name' },
  { value: 'sermon', label: 'From the sermon' },
  { value: 'custom', label: 'Your own words' },
] as const;

interface QuoteLineRowProps {
  quoteLine: QuoteLine;
  onChange(quoteLine: QuoteLine): void;
  disabled: boolean;
}

function sentenceOf(kind: QuoteLine['kind'], churchName: string | null): string {
  if (kind === 'custom') return 'Shown under quotes and takeaways.';
  if (kind === 'church' && !churchName)
    return 'Your church has no name yet, so quotes end with the sermon line for now.';
  // 'Sunday' is a sample day for building the example line, which is why the sermon kind adds that
  // the day follows the service.
  const { line } = quoteCreditLine({ kind }, churchName, 'Sunday');
  return `Quotes end with "${line}".${kind === 'sermon' ? ' The day follows your service day.' : ''}`;
}

export function QuoteLineRow({ quoteLine, onChange, disabled }: QuoteLineRowProps) {
  const stored = quoteLine.kind === 'custom' ? quoteLine.text : '';
  /** Null while it is not being edited. */
  const [typed, setTyped] = useState<string | null>(null);
  /** Nothing is saved until there are words. */
  const [isChoosing, setChoosing] = useState(false);
  const churchName = useAccountStore(currentChurchName);
  const kind = isChoosing ? 'custom' : quoteLine.kind;

  function choose(chosen: QuoteLine['kind']) {
    // With own words already stored the field shows them at once. Otherwise it opens empty and
    // nothing is sent yet.
    if (chosen === 'custom') return setChoosing(quoteLine.kind !== 'custom');
    setChoosing(false);
    if (chosen !== quoteLine.kind) onChange({ kind: chosen });
  }

  function commit() {
    // Spreading the text cuts it by code points, so a plain emoji isn't split in half. The second
    // trim removes a space that the cut may leave at the end.
    const words = [...(typed ?? stored).trim()].slice(0, MAX_REFERENCE_CHARS).join('').trim();
    setChoosing(false);
    setTyped(null);
    // Empty words aren't saved: the field goes back to the stored line, or the dropdown to the
    // stored kind.
    if (words && words !== stored) onChange({ kind: 'custom', text: words });
  }

  return (
    <SettingsRow
      label="Line under quotes"
      description={sentenceOf(kind, churchName)}
      control={
        <DropdownSelect
          ariaLabel="Line under quotes"
          size="sm"
          value={kind}
          options={CHOICES}
          onChange={choose}
          disabled={disabled}
          dataTour="sundayposts.quote-line"
        />
      }
    >
      {kind === 'custom' && (
        <TextField
          size="sm"
          aria-label="Your own line under quotes"
          placeholder="Your own line"
          maxLength={MAX_REFERENCE_CHARS}
          value={typed ?? stored}
          disabled={disabled}
          onChange={(event) => setTyped(event.target.value)}
          onBlur={commit}
          onKeyDown={(event) => event.key === 'Enter' && commit()}
        />
      )}
    </SettingsRow>
  );
}
