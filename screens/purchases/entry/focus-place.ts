/** Names a control of the form in a way that outlasts a save, which draws the lines, or the whole screen, anew. */
export interface FocusPlace {
  name: string;
  /** Among the controls of that name. */
  position: number;
}

export function focusPlaceIn(form: HTMLFieldSetElement): FocusPlace | undefined {
  const control = document.activeElement;
  if (!control || !form.contains(control)) {
    return undefined;
  }
  const name = nameOf(control);
  return { name, position: controlsNamed(form, name).indexOf(control) };
}

export function focusAgain(form: HTMLFieldSetElement, { name, position }: FocusPlace): void {
  const control = controlsNamed(form, name)[position];
  if (control instanceof HTMLElement) {
    control.focus();
  }
}

function controlsNamed(form: HTMLFieldSetElement, name: string): Element[] {
  return Array.from(form.elements).filter((control) => nameOf(control) === name);
}

function nameOf(control: Element): string {
  return `${control.closest('[data-line]')?.getAttribute('data-line')} ${control.tagName} ${control.ariaLabel}`;
}
