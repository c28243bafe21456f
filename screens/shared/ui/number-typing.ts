import { readTypedNumber } from './typed-number';

function numberField(target: EventTarget | null): HTMLInputElement | null {
  return target instanceof HTMLInputElement && target.type === 'number' ? target : null;
}

/** The minus of "250/-". One that begins a number is left to the save: without it −500 would be booked as 500. */
function isStrayMinus(text: string | null, field: HTMLInputElement): boolean {
  const beginsNumber = getSelection()?.toString() === field.value;
  return text === '-' && Number(field.min || -1) >= 0 && !beginsNumber;
}

/**
 * What a number field takes. The browser alone would make 0.25 of a pasted "Rs. 250" and nothing of a typed "250/-", and
 * change the number with the arrow keys, which only a field with `data-steps` asks for.
 */
export function keepNumbersAsTyped(): void {
  document.addEventListener('paste', (event) => {
    if (numberField(event.target)) {
      event.preventDefault();
      const digits = readTypedNumber(event.clipboardData?.getData('text') ?? '');
      if (digits) {
        document.execCommand('insertText', false, digits);
      }
    }
  });
  document.addEventListener('beforeinput', (event) => {
    const field = numberField(event.target);
    if (field && (/[e+]/i.test(event.data ?? '') || isStrayMinus(event.data, field))) {
      event.preventDefault();
    }
  });
  document.addEventListener('keydown', (event) => {
    const field = numberField(event.target);
    if (field && ['ArrowUp', 'ArrowDown'].includes(event.key) && field.dataset['steps'] === undefined) {
      event.preventDefault();
    }
  });
}
