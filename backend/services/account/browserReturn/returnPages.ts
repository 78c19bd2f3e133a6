/**
 * Holds the fixed texts for the browser tab at the end of a sign-in and renders them into one HTML
 * page. The texts are inserted without escaping, so they must be constants that are valid as HTML.
 */
interface ReturnPage {
  title: string;
  heading: string;
  text: string;
}

export const SIGNED_IN_PAGE: ReturnPage = {
  title: 'Signed in',
  heading: "You're signed in.",
  text: 'You can close this tab and go back to Orvane.',
};

/**
 * Shown when the browser came back with an error instead of a code.
 */
export const BACK_TO_APP_PAGE: ReturnPage = {
  title: 'Orvane',
  heading: 'You can close this tab.',
  text: 'Go back to Orvane to finish signing in.',
};

/** The answer to every request that is refused. It tells whoever is knocking nothing. */
export const REFUSED_PAGE: ReturnPage = {
  title: 'Orvane',
  heading: "This link isn't for this copy of Orvane.",
  text: 'You can close this tab.',
};

/**
 * Built into the page, because the listener would refuse a separate request for a stylesheet.
 */
const STYLE = `
  :root { color-scheme: dark; }
  body {
    margin: 0; min-height: 100vh; display: grid; place-items: center;
    background: #0b0c0f; color: #eceef2; font: 16px/1.5 system-ui, sans-serif;
  }
  main {
    margin: 24px; padding: 40px 48px; max-width: 360px; text-align: center;
    background: #141519; border: 1px solid rgb(255 255 255 / 0.12); border-radius: 16px;
  }
  h1 { margin: 0 0 8px; font-size: 22px; line-height: 1.3; }
  p { margin: 0; color: #b0b5c0; }
`;

/** Nothing from the request is ever repeated in a page. */
export function renderReturnPage({ title, heading, text }: ReturnPage): string {
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<title>${title}</title>
<meta name="viewport" content="width=device-width, initial-scale=1">
<style>${STYLE}</style>
</head>
<body><main><h1>${heading}</h1><p>${text}</p></main></body>
</html>`;
}
