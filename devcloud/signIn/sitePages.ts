/*
 * Builds the HTML pages that the sign-in routes answer with. The pages differ only in a title and
 * a piece of HTML, around which `sitePage` puts the head, the style and the headers.
 * `HANDOFF_PAGE` is built once, when the module loads. Its script posts the code, lets `fetch`
 * follow the redirect, and then moves the browser to where that ended.
 */
import type { Answer } from '../frame/answers';

const STYLE = `
  :root { color-scheme: light dark; --line: light-dark(#d9dce3, #2e3139); --accent: light-dark(#4650dc, #8590ff); }
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; font: 16px/1.5 system-ui, sans-serif;
    background: light-dark(#eceef2, #0b0c0f); color: light-dark(#15171c, #eceef2); }
  main { width: min(360px, calc(100vw - 32px)); padding: 32px; border: 1px solid var(--line); border-radius: 16px;
    background: light-dark(#fff, #141519); box-sizing: border-box; }
  h1 { margin: 0 0 4px; font-size: 22px; } p { margin: 0 0 20px; opacity: 0.75; }
  label { display: block; margin-bottom: 14px; font-size: 14px; }
  input { display: block; width: 100%; margin-top: 4px; padding: 9px 11px; box-sizing: border-box; font: inherit;
    border: 1px solid var(--line); border-radius: 8px; background: transparent; color: inherit; }
  button, a.button { display: block; width: 100%; padding: 10px; box-sizing: border-box; border: 0; border-radius: 8px;
    background: #4650dc; color: #fff; font: inherit; font-weight: 600; text-align: center; text-decoration: none; }
  [role=alert] { color: light-dark(#b92328, #ff8585); opacity: 1; }
`;

/**
 * Makes text fit for element content and for a quoted attribute alike, by turning each special
 * character into its numeric reference: an ampersand becomes `&#38;`.
 */
function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

/**
 * Only the title is escaped here. `content` goes in as it is, so the caller has to escape the
 * values in it.
 */
export function sitePage(title: string, content: string): Answer {
  // The address of a sign-in page carries a state and a challenge, which `no-referrer` keeps out
  // of the Referer header.
  return {
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Referrer-Policy': 'no-referrer' },
    bytes: `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>${STYLE}</style>
<main><h1>${escapeHtml(title)}</h1>${content}</main>
</html>`,
  };
}

/** The form comes back to the address it was served from. */
export function signInPage(email: string, problem?: string): Answer {
  // After a failed attempt the email is filled in again, while the password has to be typed anew.
  return sitePage(
    'Sign in to Orvane',
    `<p>This signs your computer in too.</p>
    ${problem ? `<p role="alert">${escapeHtml(problem)}</p>` : ''}
    <form method="post">
      <label>Email <input name="email" type="email" required value="${escapeHtml(email)}"></label>
      <label>Password <input name="password" type="password" required autofocus></label>
      <button>Sign in</button>
    </form>`,
  );
}

/** For a browser that cannot reach the program's port. */
export function openAppPage(link: string): Answer {
  // The link has an ampersand between its parameters. The browser turns the escaped form back when
  // it reads the attribute.
  return sitePage(
    "You're signed in",
    `<p>Go back to Orvane to finish.</p><a class="button" href="${escapeHtml(link)}">Open Orvane</a>`,
  );
}

/** The code is in the fragment, which no server sees, so the page itself has to bring it. */
export const HANDOFF_PAGE = sitePage(
  'One moment…',
  `<p>Signing you in.</p>
  <script>
    fetch('/handoff', { method: 'POST', body: new URLSearchParams({ code: decodeURIComponent(location.hash.slice(3)) }) })
      .then((answer) => location.replace(answer.url));
  </script>`,
);
