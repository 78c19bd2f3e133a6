/** A reply without the signs with which it was marked up. It only ever shows as plain text. */
export function displayText(text: string): string {
  return text
    .replace(/\[([^\]\n]+)\]\(https?:[^)\s]+\)/g, '$1')
    .replace(/\*\*([^*\n]+)\*\*/g, '$1')
    .replace(/`([^`\n]+)`/g, '$1')
    .replace(/^#{1,6} +/gm, '');
}
