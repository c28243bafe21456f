import { computed, Injectable, signal } from '@angular/core';

export interface MessageBoxOptions {
  heading?: string;
  acceptLabel?: string;
  rejectLabel?: string;
  /** Accepting destroys something. */
  danger?: boolean;
  /** It interrupts what is being typed, so only Esc or a click closes it. */
  ignoresTyping?: boolean;
}

export interface MessageBox extends MessageBoxOptions {
  id: number;
  /** On the clock of the window's events. */
  askedAt: number;
  kind: 'alert' | 'confirm' | 'prompt';
  message: string;
  defaultAnswer: string;
  /** Closes the box with the typed text, or with null when it was declined. */
  answer(text: string | null): void;
}

/** Confirmation, alert and prompt boxes inside the page. They show one at a time and hand the focus back. */
@Injectable({ providedIn: 'root' })
export class MessageBoxes {
  private readonly queue = signal<readonly MessageBox[]>([]);
  private shownCount = 0;

  readonly current = computed(() => this.queue().at(0));

  async confirm(message: string, options: MessageBoxOptions = {}): Promise<boolean> {
    const box = { acceptLabel: 'Yes', rejectLabel: 'No', ...options };
    return (await this.show({ ...box, kind: 'confirm', message, defaultAnswer: '' })) !== null;
  }

  async alert(message: string, options: MessageBoxOptions = {}): Promise<void> {
    await this.show({ ...options, kind: 'alert', message, defaultAnswer: '' });
  }

  /** Answers the text as typed, or null when the box was cancelled. */
  prompt(message: string, defaultAnswer = '', options: MessageBoxOptions = {}): Promise<string | null> {
    return this.show({ ...options, kind: 'prompt', message, defaultAnswer });
  }

  /** Closes every box, or those with this message. */
  decline(message?: string): void {
    for (const box of this.queue()) {
      if (message === undefined || box.message === message) {
        box.answer(null);
      }
    }
  }

  private show(content: Omit<MessageBox, 'id' | 'askedAt' | 'answer'>): Promise<string | null> {
    return new Promise((resolve) => {
      const box: MessageBox = {
        ...content,
        id: ++this.shownCount,
        askedAt: performance.now(),
        answer: (text) => {
          this.queue.update((boxes) => boxes.filter((other) => other !== box));
          resolve(text);
        },
      };
      this.queue.update((boxes) => [...boxes, box]);
    });
  }
}
