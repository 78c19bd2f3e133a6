/** `PUT /api/seats/{seatId}/settings`. `{rest+}` stands for one or more segments. */
export type Endpoint = `${'GET' | 'HEAD' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

export type PathMatcher = (path: string) => Record<string, string> | undefined;

/** Answers a path's parameters, decoded, when the path has this shape. */
export function matchPath(shape: string): PathMatcher {
  // The capturing group makes split keep the placeholders, so '/api/seats/{seatId}/settings' falls
  // into '/api/seats/', '{seatId}' and '/settings'.
  const source = shape
    .split(/(\{\w+\+?\})/)
    .map((piece) => {
      const name = /^\{(\w+)(\+?)\}$/.exec(piece);
      // Escaped, so that a dot in the shape matches only a dot.
      if (!name) return RegExp.escape(piece);
      // A plain name stops at the next slash, while one with "+" runs on over slashes.
      return `(?<${name[1]}>${name[2] ? '.+' : '[^/]+'})`;
    })
    .join('');
  const pattern = new RegExp(`^${source}$`);

  return (path) => {
    const found = pattern.exec(path);
    if (!found) return undefined;
    // Decoding comes after the match, so an encoded slash (%2F) does not split a segment.
    return Object.fromEntries(
      Object.entries(found.groups ?? {}).map(([name, value]) => [name, decodeURIComponent(value)]),
    );
  };
}

export function matchEndpoint(endpoint: Endpoint): (method: string, path: string) => ReturnType<PathMatcher> {
  const [method, shape = ''] = endpoint.split(' ');
  const match = matchPath(shape);
  return (calledMethod, path) => (calledMethod === method ? match(path) : undefined);
}
