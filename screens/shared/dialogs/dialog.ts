import { CdkTrapFocus } from '@angular/cdk/a11y';
import {
  afterNextRender,
  booleanAttribute,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  numberAttribute,
  output,
  viewChild,
} from '@angular/core';
import { injectLeaveQuestion } from '../state/unsaved-work';
import { Banner } from '../ui/banner';
import { focusAndSelect } from '../ui/focus';
import { Icon } from '../ui/icon';
import { IconButton } from '../ui/icon-button';
import type { Tone } from '../ui/tone';
import { ModalStack } from './modal-stack';

const FIELDS = ':is(input, select, textarea):not(:disabled, [readonly])';

/**
 * A modal frame: `app-dialog` in the middle of the window, `app-drawer` along its right edge. It is open for as long as
 * it exists, so wrap it in `@if`. Content marked `dialogActions` stands in the header, `dialogFooter` in the footer.
 */
@Component({
  selector: 'app-dialog, app-drawer',
  imports: [Banner, CdkTrapFocus, Icon, IconButton],
  templateUrl: './dialog.html',
  styleUrl: './dialog.css',
  host: {
    '[class.drawer]': 'isDrawer',
    '[class.growing]': 'growing()',
    '[style.--om-modal-level]': 'modal.level',
    '(mousedown)': 'pressBackdrop($event)',
    '(document:keydown.escape)': 'pressEscape($event)',
  },
})
export class Dialog {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly stack = inject(ModalStack);
  protected readonly isDrawer = this.host.localName === 'app-drawer';
  protected readonly modal = this.stack.open(this.host, () => this.confirmClosing());

  /** Without a heading there is no header; give a `label` then. */
  readonly heading = input<string>();
  readonly subheading = input<string | null>();
  readonly eyebrow = input<string | null>();
  readonly icon = input<string>();
  readonly tone = input<Tone>('info');
  /** The accessible name, when it is not the heading. */
  readonly label = input<string>();
  readonly kind = input<'dialog' | 'alertdialog'>('dialog');
  /** In pixels; never more than the window allows. */
  readonly width = input(480, { transform: numberAttribute });
  readonly height = input(undefined, { transform: numberAttribute });
  /** For one that fills up while in use: its top stays in place, and with it the field being typed in. */
  readonly growing = input(false, { transform: booleanAttribute });
  /** No padding around the body. */
  readonly flush = input(false, { transform: booleanAttribute });
  /** A failure, shown under the header however far the body is scrolled. */
  readonly error = input<string | null>();
  /** While true the user cannot close it. */
  readonly busy = input(false);
  readonly closeButton = input(true);
  readonly closeLabel = input('Close dialog');
  readonly closeOnEscape = input(true);
  /** It asks before it closes over what was typed or chosen in it. Its own buttons ask nothing. */
  readonly asksFirst = input(false, { transform: booleanAttribute });
  readonly closeOnBackdrop = input(this.isDrawer, { transform: booleanAttribute });
  /** Makes the backdrop a button of this name, which closes it. */
  readonly backdropLabel = input<string>();
  /** Leaves Escape, Enter and the placing of the focus to the screen's own key handling. */
  readonly unmanaged = input(false, { transform: booleanAttribute });

  /** The user asks to close it. */
  readonly closed = output();
  /** A button of the type "submit" was pressed, or Enter in a field. */
  readonly submitted = output();

  private readonly panel = viewChild.required<ElementRef<HTMLElement>>('panel');

  private readonly confirmClosing = injectLeaveQuestion(() => this.asksFirst() && this.isEdited);
  protected isEdited = false;

  constructor() {
    afterNextRender(() => {
      // `ngModel` disables a field a microtask after the render, which would take the focus away again.
      queueMicrotask(() => {
        this.takeFocus();
      });
    });
    inject(DestroyRef).onDestroy(() => {
      this.stack.close(this.modal, !this.unmanaged());
    });
  }

  protected pressEscape(event: Event): void {
    if (this.stack.top === this.modal && this.closeOnEscape() && !this.unmanaged() && !event.defaultPrevented) {
      event.preventDefault();
      void this.askToClose();
    }
  }

  protected pressBackdrop(event: MouseEvent): void {
    if (event.target !== this.host) {
      return;
    }
    event.preventDefault();
    if (this.closeOnBackdrop()) {
      void this.askToClose();
    }
  }

  protected submit(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    if (!this.busy()) {
      this.submitted.emit();
    }
  }

  protected async askToClose(): Promise<void> {
    if (!this.busy() && (await this.confirmClosing())) {
      this.closed.emit();
    }
  }

  private takeFocus(): void {
    const panel = this.panel().nativeElement;
    if (this.unmanaged() || panel.contains(document.activeElement)) {
      return;
    }
    panel.focus();
    if (!panel.querySelector('[appAutofocus]')) {
      focusAndSelect(panel.querySelector<HTMLElement>(FIELDS));
    }
  }
}
