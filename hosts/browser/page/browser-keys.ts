const FUNCTION_KEY = /^F\d+$/;

/** Bookmark, find, history, downloads, new window, open, print, reload, save, new tab, source and close. */
const BROWSER_LETTERS = /^[dfghjnoprstuw]$/i;

/** The developer tools' letters. */
const TOOL_LETTERS = /^[ci]$/i;

/** With a keyboard layout of another script, the browser goes by the key's place. */
function letterOf({ key, code }: KeyboardEvent): string {
  return /^[ -~]$/.test(key) ? key : code.replace(/^Key/, '');
}

/** The developer tools, the page that clears the browser's data, and its task manager. */
function opensBrowserWindow(event: KeyboardEvent): boolean {
  const isToolKey = event.key === 'Delete' || TOOL_LETTERS.test(letterOf(event));
  return event.shiftKey && (event.key === 'Escape' || (event.ctrlKey && isToolKey));
}

/** The browser's own shortcuts would reload the till or cover it with a help page. The screens still hear the keys. */
export function silenceBrowserKeys(isDevelopment: boolean): void {
  const silence = (event: KeyboardEvent) => {
    const isBrowserKey =
      FUNCTION_KEY.test(event.key) ||
      (event.ctrlKey && BROWSER_LETTERS.test(letterOf(event))) ||
      (!isDevelopment && opensBrowserWindow(event));
    // Alt+F4 closes the window, and Ctrl with Alt types a character on some keyboards.
    if (isBrowserKey && !event.altKey) {
      event.preventDefault();
    }
  };
  window.addEventListener('keydown', silence, { capture: true });
}
