/*
 * Lists the options of the pending question as buttons and gives the picked id to the chat store;
 * Stop cancels the question instead. It keeps no state, and ChatLog takes it away once the store
 * has no question or the chat has ended.
 */
import { Button } from '@/components/ui';
import { answerFixQuestion, cancelFixQuestion, type FixQuestion } from '@/stores/assistant/chatStore';

/** The answers to what a guided fix has asked last. */
export function FixQuestionCard({ question: { options } }: { question: FixQuestion }) {
  return (
    <div className="ml-8 flex flex-col items-start gap-2" data-testid="fix-question">
      {options.map(({ id, label }) => (
        <Button
          key={id}
          size="sm"
          variant="secondary"
          className="rounded-full"
          onClick={() => answerFixQuestion(id)}
        >
          {label}
        </Button>
      ))}
      <Button size="sm" variant="text" onClick={cancelFixQuestion}>
        Stop
      </Button>
    </div>
  );
}
