// The look of the few pages that the server shows in a browser.
import { Reply } from '../http.mjs';

const STYLE = `
  :root { color-scheme: light dark; font: 15px/1.5 Inter, system-ui, sans-serif; --line: #8884; --accent: #0b6bcb; }
  body { max-width: 62rem; margin: 0 auto; padding: 2rem 1.5rem 4rem; }
  h1 { font-size: 1.5rem; margin: 0 0 .25rem; } h2 { font-size: 1.05rem; margin: 2.25rem 0 .75rem; }
  p { margin: 0 0 1rem; } small, .quiet { opacity: .65; }
  table { border-collapse: collapse; width: 100%; } td, th { text-align: start; padding: .45rem .75rem .45rem 0; border-top: 1px solid var(--line); vertical-align: baseline; }
  a { color: var(--accent); } code { font: .9em ui-monospace, monospace; overflow-wrap: anywhere; }
  button, .button { font: inherit; color: inherit; background: none; border: 1px solid var(--line); border-radius: 8px; padding: .35rem .8rem; cursor: pointer; text-decoration: none; display: inline-block; margin: 0 .35rem .35rem 0; }
  button:hover, .button:hover { border-color: var(--accent); } button:focus-visible { outline: 2px solid var(--accent); }
  input, select { font: inherit; padding: .3rem .5rem; border: 1px solid var(--line); border-radius: 8px; background: none; color: inherit; }
`;

export const escapeHtml = (text) => String(text).replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

export const page = (title, body, status = 200) =>
  new Reply(
    status,
    { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' },
    `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">` +
      `<title>${escapeHtml(title)}</title><style>${STYLE}</style><body>${body}`,
  );
