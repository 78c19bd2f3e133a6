/** The colours are those of the workspace, whose style sheet this page does not load. */
export const DIALOG_STYLES = `
  :root {
    color-scheme: light dark;
    --surface: light-dark(#f5f6f8, #1b1d22);
    --field: light-dark(#ffffff, #141519);
    --line: light-dark(#d2d3d8, #36383d);
    --text: light-dark(#15171c, #eceef2);
    --muted: light-dark(#5c5e66, #a2a4ab);
    --accent: light-dark(#4650dc, #5560e8);
    --danger: light-dark(#b3261e, #ff8a80);
  }
  * { box-sizing: border-box; margin: 0; font: inherit; color: inherit; }
  body { height: 100vh; background: var(--surface); color: var(--text); font: 13px/1.5 Inter, system-ui, sans-serif; }
  form { display: flex; flex-direction: column; gap: 12px; height: 100%; padding: 20px; }
  h1 { font-size: 15px; font-weight: 600; }
  p { color: var(--muted); white-space: pre-line; overflow: auto; }
  header, footer { display: flex; align-items: center; gap: 8px; }
  footer { margin-top: auto; justify-content: flex-end; }
  footer p { flex: 1; color: var(--danger); }
  button, input, select { border: 1px solid var(--line); border-radius: 6px; background: var(--field); }
  button { min-width: 84px; padding: 6px 14px; cursor: pointer; }
  button[type='submit'] { border-color: var(--accent); background: var(--accent); color: white; }
  button:hover { filter: brightness(0.95); }
  input { padding: 6px 10px; }
  ::placeholder { color: var(--muted); }
  select { flex: 1; min-height: 0; padding: 4px; overflow-y: auto; }
  option { padding: 5px 8px; border-radius: 4px; }
  option.folder { font-weight: 600; }
  option:checked { background: linear-gradient(var(--accent), var(--accent)); color: white; }
  :focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
  :is(input, select):focus-visible { outline-offset: -1px; }
`;
