import { KeyRun, SCAN_NOT_TAKEN } from '#common/barcodes/key-run';
import type { ChooserAction, ChooserView } from '../page-protocol.ts';
import { element, HostDialog } from './host-dialog.ts';

const WORDING = {
  file: { field: 'File name', button: 'Open' },
  save: { field: 'File name', button: 'Save' },
  folder: { field: 'Folder name', button: 'Choose' },
};

/** Draws the file and folder chooser. The host decides what it shows; this only reports what the user does. */
export class ChooserDialog {
  private readonly dialog: HostDialog;
  private readonly report: (step: ChooserAction) => void;
  private shown: { view: ChooserView; nameField: HTMLInputElement } | null = null;
  private echo = new KeyRun(0);
  private typing: { run: KeyRun; viewBefore: ChooserView } | null = null;

  constructor(report: (step: ChooserAction) => void) {
    this.report = report;
    this.dialog = new HostDialog(
      () => report({ action: 'cancel' }),
      (event) => this.refuseScan(event),
    );
  }

  show(view: ChooserView | null): void {
    if (!view) {
      this.dialog.close();
      return;
    }
    const nameField = element('input', {
      value: view.name,
      placeholder: view.kind === 'folder' ? 'Leave empty for this folder, or name a new one' : '',
      spellcheck: false,
    });
    const form = element(
      'form',
      {},
      this.header(view, nameField),
      this.entries(view, nameField),
      element('label', {}, WORDING[view.kind].field, nameField),
      element('p', { role: 'alert' }, view.problem ?? ''),
      this.footer(view),
    );
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      this.report({ action: 'choose', name: nameField.value });
    });
    this.dialog.show(view.options.title, form);
    this.shown = { view, nameField };
    nameField.focus();
  }

  /** A scanned barcode would become the name, and its Enter would choose it. */
  private refuseScan(event: KeyboardEvent): void {
    if (event.repeat || event.timeStamp > (this.typing?.run.deadline ?? 0)) {
      this.typing = null;
    }
    if (event.timeStamp <= this.echo.deadline) {
      event.preventDefault();
      this.echo = new KeyRun(event.timeStamp);
    } else if (event.key.length === 1 && this.shown) {
      const viewBefore = { ...this.shown.view, name: this.shown.nameField.value };
      this.typing ??= { run: new KeyRun(event.timeStamp), viewBefore };
      this.typing.run.add(event.key, event.timeStamp);
    } else if (event.key === 'Enter' && this.typing?.run.isScan) {
      event.preventDefault();
      this.show({ ...this.typing.viewBefore, problem: SCAN_NOT_TAKEN });
      this.typing = null;
      this.echo = new KeyRun(event.timeStamp);
    }
  }

  private header({ folder, parentFolder }: ChooserView, nameField: HTMLInputElement): HTMLElement {
    const goUp = () => this.report({ action: 'open', folder: parentFolder ?? folder, name: nameField.value });
    const up = element('button', { type: 'button', disabled: parentFolder === null, onclick: goUp }, 'Up');
    return element('header', {}, up, element('p', {}, folder || 'This computer'));
  }

  private entries(view: ChooserView, nameField: HTMLInputElement): HTMLElement {
    const buttons = view.entries.map(({ name, path, isFolder }) => {
      const button = element('button', { type: 'button', className: isFolder ? 'folder' : '' }, name);
      if (isFolder) {
        button.onclick = () => this.report({ action: 'open', folder: path, name: nameField.value });
      } else {
        button.onclick = () => (nameField.value = name);
        button.ondblclick = () => this.report({ action: 'choose', name });
      }
      return button;
    });
    const content = buttons.length > 0 ? buttons : [element('p', {}, 'Nothing to choose in this folder.')];
    return element('div', { className: 'entries' }, ...content);
  }

  private footer({ kind, options, asksToReplace }: ChooserView): HTMLElement {
    const label = asksToReplace ? 'Replace' : (options.buttonLabel ?? WORDING[kind].button);
    return element(
      'footer',
      {},
      element('button', { type: 'button', onclick: () => this.report({ action: 'cancel' }) }, 'Cancel'),
      element('button', { type: 'submit' }, label),
    );
  }
}
