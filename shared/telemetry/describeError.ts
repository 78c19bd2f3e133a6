import { redactLogLines, redactLogText } from '../utils/logRedaction';

export const MAX_ERROR_REPORTS = 10;

const MAX_MESSAGE_CHARACTERS = 500;
const MAX_STACK_CHARACTERS = 6000;
const MAX_LINE_CHARACTERS = 300;

export interface LoggedError {
  /** The logger that was told. */
  namespace: string;
  message: string;
  error: unknown;
  /** The lines before it. */
  recentLines: readonly string[];
}

export function clipText(text: string, maxCharacters: number): string {
  return text.length > maxCharacters ? `${text.slice(0, maxCharacters)}…` : text;
}

/** What an "error.report" tells of a logged error, without tokens, addresses or names. */
export function describeError(
  { namespace, message, error, recentLines }: LoggedError,
  source: 'main' | 'renderer' | 'crash',
) {
  const { name = null, stack = null } = error instanceof Error ? error : {};

  return {
    message: clipText(redactLogText(message), MAX_MESSAGE_CHARACTERS),
    namespace,
    errorName: name,
    stack: stack && clipText(redactLogText(stack), MAX_STACK_CHARACTERS),
    breadcrumbs: redactLogLines(recentLines).map((line) => clipText(line, MAX_LINE_CHARACTERS)),
    source,
  };
}
