export const NUMBER_FIELD = 'input:is([type="number"], [inputmode="numeric"], [inputmode="decimal"])';

function isNumberField(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.matches(NUMBER_FIELD);
}

/**
 * Every number field selects its text when it gets the focus, so that typing replaces it, and keeps it selected at the
 * first click. A further click places the caret. A half-typed number to which the user comes back from another window
 * is left alone.
 */
export function selectNumbersOnFocus(): void {
  let leftWithWindow: EventTarget | null = null;
  /** Has neither been clicked nor typed in since it got the focus. */
  let untouched: EventTarget | null = null;

  document.addEventListener('focusout', ({ target }) => {
    leftWithWindow = target === document.activeElement ? target : null;
  });
  document.addEventListener('focusin', ({ target }) => {
    if (isNumberField(target) && target !== leftWithWindow) {
      target.select();
      untouched = target;
    }
  });
  document.addEventListener('keydown', () => (untouched = null));
  document.addEventListener('mousedown', (event) => {
    const { target } = event;
    if (isNumberField(target) && (target !== document.activeElement || target === untouched)) {
      // The browser would place the caret after the focus, and so undo the selection.
      event.preventDefault();
      target.focus();
      target.select();
    }
    untouched = null;
  });
}
