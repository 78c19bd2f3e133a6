import { asTyped } from '../../utils/asTyped';
import { hasText } from '../blankEdges';
import { endsMidPhrase } from '../lines/phrasing';
import { BLANK_SLIDE_ROWS, isTagLine, type SectionIdentity, sectionOfTag } from './lyricBlock';

/** The lines between two blank ones, under whatever tag came last. An empty slide has no lines. */
export interface PlainStanza extends SectionIdentity {
  lines: string[];
  sectionExplicit?: true;
}

export function parseLyricStanzas(text: string): PlainStanza[] {
  const stanzas: PlainStanza[] = [];
  let label: Omit<PlainStanza, 'lines'> = {};
  let open: PlainStanza | undefined;
  let blankCount = 0;

  for (const line of asTyped(text).split('\n')) {
    blankCount = hasText(line) ? 0 : blankCount + 1;

    if (blankCount > 0) {
      open = undefined;
      if (blankCount % BLANK_SLIDE_ROWS === 0) stanzas.push({ lines: [] });
    } else if (open) {
      open.lines.push(line);
    } else if (isTagLine(line)) {
      label = { ...sectionOfTag(line), sectionExplicit: true };
    } else {
      open = { ...label, lines: [line] };
      stanzas.push(open);
    }
  }
  return stanzas;
}

/** Joins untagged stanzas that a blank line cut apart in the middle of a phrase. */
export function mergeContinuedStanzas(stanzas: readonly PlainStanza[]): PlainStanza[] {
  const merged: PlainStanza[] = [];
  const isJoinable = ({ lines, sectionExplicit }: PlainStanza) => lines.length > 0 && !sectionExplicit;

  for (const stanza of stanzas) {
    const last = merged.at(-1);
    const continues =
      last && isJoinable(last) && isJoinable(stanza) && endsMidPhrase(last.lines.at(-1) ?? '');

    if (continues) last.lines.push(...stanza.lines);
    else merged.push({ ...stanza, lines: [...stanza.lines] });
  }
  return merged;
}
