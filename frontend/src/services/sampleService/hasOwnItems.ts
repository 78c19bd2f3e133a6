/** Whether a service holds something that did not come with the program's sample service. */
export function hasOwnItems(timelineOrder: readonly string[], sampleIds: readonly string[]): boolean {
  return timelineOrder.some((id) => !sampleIds.includes(id));
}
