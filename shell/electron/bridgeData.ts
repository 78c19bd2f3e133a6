const SWITCH = '--bridge-data=';

/** The command-line argument that carries the data to a page. It may hold no quotes or blanks on Windows. */
export function toArgument(bridgeData: string): string {
  return SWITCH + encodeURIComponent(bridgeData);
}

export function findBridgeData(args: string[]): string | undefined {
  const argument = args.find((candidate) => candidate.startsWith(SWITCH));
  return argument && decodeURIComponent(argument.slice(SWITCH.length));
}
