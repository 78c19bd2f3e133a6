/** A transport whose every answer is shown to `look` before the caller gets it. When `look` throws, the caller fails. */
export function watchAnswers<Transport extends object>(
  transport: Transport,
  look: (answer: unknown) => void,
): Transport {
  return new Proxy(transport, {
    get(target, name) {
      const member = Reflect.get(target, name);
      if (typeof member !== 'function') return member;

      return async (...args: unknown[]) => {
        const answer: unknown = await member.apply(target, args);
        look(answer);
        return answer;
      };
    },
  });
}
