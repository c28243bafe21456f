const NUMBER_FIELD = 'input:is([type="number"], [inputmode="numeric"], [inputmode="decimal"])';

function isNumberField(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.matches(NUMBER_FIELD);
}

/**
 * Every number field selects its text when it gets the focus, so that typing replaces it. A further click places the
 * caret. A half-typed number to which the user comes back from another window is left alone.
 */
export function selectNumbersOnFocus(): void {
  let leftWithWindow: EventTarget | null = null;
  document.addEventListener('focusout', ({ target }) => {
    leftWithWindow = target === document.activeElement ? target : null;
  });
  document.addEventListener('focusin', ({ target }) => {
    if (isNumberField(target) && target !== leftWithWindow) {
      target.select();
    }
  });
  // The browser itself would place the caret after the focus, and so undo the selection.
  document.addEventListener('mousedown', (event) => {
    if (isNumberField(event.target) && event.target !== document.activeElement) {
      event.preventDefault();
      event.target.focus();
    }
  });
}
