import { parseSectionLabel } from '../sectionLabels';
import { hideKey } from './lineKeys';
import { isStandaloneRepeatNote } from './repeatNotes';

const BRACKETED = /^[([{*]+(.*?)[)\]}*]+$/;

const withoutBrackets = (line: string) => BRACKETED.exec(line)?.[1]?.trim();
const CREDIT =
  /^(?:©|\(c\)\s|ccli\b|copyright\b|public domain$|used by permission|all rights reserved|(?:words|music|lyrics|written|arranged)(?: (?:and|&) \w+)?(?: by |:))/;
const CUE =
  /^(?:(?:instrumental|interlude|spontaneous|spoken|ad[- ]?libs?|key change|musical break|(?:\w+ )?solo)(?: \d+)?|(?:key|capo|tempo|bpm)\s*[:\d].*)$/;

/** Whether the line is a credit or a cue to the band, after which unsung lines often follow. */
export function isCreditOrCue(line: string): boolean {
  const text = withoutBrackets(line.trim()) ?? line.trim();
  const { section } = parseSectionLabel(text);
  if (section && section !== 'instrumental') return false;

  const key = hideKey(text);
  return CREDIT.test(key) || CUE.test(key);
}

/** Whether the line only names a section or asks for a repeat. */
export function isMarkerLine(line: string): boolean {
  const text = withoutBrackets(line.trim()) ?? line;
  return parseSectionLabel(text).section !== undefined || isStandaloneRepeatNote(line);
}
