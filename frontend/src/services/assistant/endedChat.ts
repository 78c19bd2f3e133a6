/*
 * Sends the two requests that can follow a chat, one for an emailed copy and one for a rating. A
 * missing answer becomes an apology the operator can read.
 */
import { emailedTranscriptSchema } from '@cloud/assistant';
import { useChatStore } from '@/stores/assistant/chatStore';
import { askChat, tellChat } from './chatApi';

/** Answers what to tell the operator. */
export async function emailTranscript(): Promise<string> {
  const answer = await askChat('/transcripts/email-latest', {
    answer: emailedTranscriptSchema,
    anyStatus: true,
  });
  return answer?.message ?? "Sorry, we couldn't send your copy. Please try again in a moment.";
}

export async function rateChat(rating: number): Promise<void> {
  // A rating that did not get through leaves the survey open, so the operator can give it again.
  if (await tellChat('/session/rate', { rating })) useChatStore.setState({ surveyEligible: false });
}
