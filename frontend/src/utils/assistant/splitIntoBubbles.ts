const SHORT_REPLY = 180;
const FULL_BUBBLE = 60;
const MAX_BUBBLES = 6;

interface Segment {
  text: string;
  /** What stands between it and the one before. */
  separator: string;
  isStep: boolean;
}

const isStepLine = (line: string) => /^\s*(?:\d{1,2}[.)]|[-*•])\s+\S/.test(line);
const isFilled = (text: string) => text !== '';

/** Cuts before each line that is a step. What follows a step belongs to it. */
function splitStepPieces(paragraph: string): string[] {
  const pieces: string[] = [];
  for (const line of paragraph.split('\n')) {
    const last = pieces.pop();
    if (last === undefined) pieces.push(line);
    else if (isStepLine(line)) pieces.push(last, line);
    else pieces.push(`${last}\n${line}`);
  }
  return pieces;
}

function splitIntoSegments(text: string): Segment[] {
  const paragraphs = text
    .split(/\n[ \t]*\n+/)
    .map((paragraph) => paragraph.trim())
    .filter(isFilled);
  const hasSteps = paragraphs.flatMap((paragraph) => paragraph.split('\n')).filter(isStepLine).length > 1;

  const segments = paragraphs.flatMap((paragraph) =>
    (hasSteps ? splitStepPieces(paragraph) : [paragraph]).map((piece, index) => ({
      text: piece,
      separator: index === 0 ? '\n\n' : '\n',
      isStep: hasSteps && isStepLine(piece),
    })),
  );
  if (segments.length > 1) return segments;

  const lines = text.split(/\n+/).filter(isFilled);
  return lines.map((line) => ({ text: line, separator: '\n', isStep: false }));
}

/** Cuts a reply into a few bubbles of a readable size, each step of a list in one of its own. */
export function splitIntoBubbles(reply: string): string[] {
  const text = reply.trim();
  if (!text) return [];

  const segments = splitIntoSegments(text);
  const isWhole =
    segments.length < 2 || (text.length < SHORT_REPLY && !segments.some(({ isStep }) => isStep));
  if (isWhole) return [text];

  const groups: { text: string; separator: string }[] = [];
  let open: { text: string; separator: string } | undefined;
  for (const segment of segments) {
    open = open
      ? { ...open, text: open.text + segment.separator + segment.text }
      : { text: segment.text, separator: segment.separator };
    if (!segment.isStep && open.text.length < FULL_BUBBLE) continue;
    groups.push(open);
    open = undefined;
  }
  if (open) groups.push(open);

  const joinLast = () => {
    const last = groups.pop();
    const before = groups.at(-1);
    if (last && before) before.text += last.separator + last.text;
  };
  // What is left over at the end is too short to stand alone.
  if (open && groups.length > 1) joinLast();
  while (groups.length > MAX_BUBBLES) joinLast();
  return groups.map((group) => group.text);
}
