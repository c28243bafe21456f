const FUNCTION_KEY = /^F\d+$/;

/** Bookmark, find, history, downloads, new window, open, print, reload, save, new tab, source and close. */
const BROWSER_LETTERS = /^[dfghjnoprstuw]$/;

/** The browser's own shortcuts would reload the till or cover it with a help page. The screens still hear the keys. */
export function silenceBrowserKeys(): void {
  const silence = (event: KeyboardEvent) => {
    const isBrowserKey = FUNCTION_KEY.test(event.key) || (event.ctrlKey && BROWSER_LETTERS.test(event.key));
    // Alt+F4 closes the window, and Ctrl with Alt types a character on some keyboards.
    if (isBrowserKey && !event.altKey) {
      event.preventDefault();
    }
  };
  window.addEventListener('keydown', silence, { capture: true });
}
