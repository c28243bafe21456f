import STYLES from './host-dialog.css' with { type: 'text' };

export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const created = Object.assign(document.createElement(tag), properties);
  created.append(...children);
  return created;
}

/** A modal box of the host's own, above the screens and out of reach of their styles and keys. */
export class HostDialog {
  private readonly dialog = element('dialog');
  private readonly anchor = element('div');

  constructor(onEscape: () => void, onKey?: (event: KeyboardEvent) => void) {
    this.anchor.attachShadow({ mode: 'open' }).append(element('style', {}, STYLES), this.dialog);
    this.dialog.addEventListener('cancel', (event) => {
      event.preventDefault();
      onEscape();
    });
    const keepKeyFromScreens = (event: KeyboardEvent) => {
      if (this.dialog.open) {
        event.stopImmediatePropagation();
        onKey?.(event);
      }
    };
    // Added before the screens' own listeners, so it comes first. Typing, Enter and Escape need no listener.
    window.addEventListener('keydown', keepKeyFromScreens, true);
  }

  show(title: string, ...content: Node[]): void {
    this.dialog.ariaLabel = title;
    this.dialog.replaceChildren(element('h2', {}, title), ...content);
    if (!this.dialog.open) {
      // The connection can be lost before the page has a body.
      (document.body ?? document.documentElement).append(this.anchor);
      this.dialog.showModal();
    }
  }

  close(): void {
    this.dialog.close();
    this.anchor.remove();
  }
}
