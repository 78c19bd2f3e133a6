/** Adds a listener for each named event, and answers the function that removes them all. */
export function listenTo(target: EventTarget, listeners: Record<string, (event: Event) => void>): () => void {
  const entries = Object.entries(listeners);
  for (const [type, listener] of entries) target.addEventListener(type, listener);

  return () => {
    for (const [type, listener] of entries) target.removeEventListener(type, listener);
  };
}
