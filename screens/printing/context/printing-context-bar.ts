/*
 * Offers the printers and templates that go together, remembers the choice and sends test prints.
 * Choices are written to the selection service, and the shown printer and template are derived
 * from the ids remembered there, so this component keeps no copy of them. A template choice is
 * announced at once, while a printer choice first needs the consent of `confirmLeave`. A new
 * printer can also bring a new template, which is then announced ahead of the printer.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { isSingleLabel } from '#common/labels/label-profiles';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ChoiceBox } from '../controls/choice-box';
import { isActiveLabelPrinter, profileOf } from './label-rows';
import { PrintingContext } from './printing-context';
import { PrintingSelectionService } from './printing-selection-service';

/** Chooses the printer and the template to calibrate, and sends a quick test with the stored calibration. */
@Component({
  selector: 'app-printing-context-bar',
  imports: [UI_KIT, ChoiceBox],
  templateUrl: './printing-context-bar.html',
  styleUrl: './printing-context-bar.css',
})
export class PrintingContextBar {
  /** Asked before another printer is chosen. */
  readonly confirmLeave = input.required<() => boolean | Promise<boolean>>();
  readonly templateChange = output<string>();
  readonly printerChange = output<string>();

  private readonly client = inject(BarcodeCenterClient);
  private readonly selection = inject(PrintingSelectionService);
  /**
   * `PrintingContext` calls `inject` in its field initialisers, so it has to be created in an
   * injection context such as this one. Creating it later, in an async method, would throw.
   */
  private readonly context = new PrintingContext();

  protected readonly feedback = new Feedback();
  protected readonly testing = new Busy();
  protected readonly printer = computed(() => this.context.rememberedPrinter());
  protected readonly template = computed(() => this.context.rememberedTemplate());
  /**
   * The template wins over the printer: a 300 dpi template on a 203 dpi printer gives 300. The
   * last value applies when neither has one, as before the lists are loaded.
   */
  protected readonly dpi = computed(() => this.template()?.dpi ?? this.printer()?.dpi ?? 203);

  protected readonly printerOptions = computed(() =>
    this.context
      .printers()
      .filter(isActiveLabelPrinter)
      .map((printer) => ({ value: printer.id, label: printer.printer_name })),
  );

  /**
   * While no printer is known, the whole loaded list is offered.
   */
  protected readonly templateOptions = computed(() => {
    const printer = this.printer();
    return this.context
      .templates()
      .filter((template) => !printer || this.selection.isTemplateCompatible(template, printer))
      .map((template) => ({ value: template.id, label: template.template_name }));
  });

  constructor() {
    void this.feedback.attempt('Unable to load printing context.', () => this.context.open());
  }

  protected chooseTemplate(id: string): void {
    this.selection.setTemplate(id);
    this.templateChange.emit(id);
    this.feedback.success.set('');
  }

  protected async choosePrinter(id: string): Promise<void> {
    // The first call reads the input, the second asks the question. Nothing is stored before the
    // answer, so a refusal keeps the former printer.
    if (!(await this.confirmLeave()())) {
      return;
    }
    // Has to come before `printer()` is read, which looks up the remembered id and would otherwise
    // still give the former printer.
    this.selection.setPrinter(id);
    const printer = this.printer();
    const replacement = printer && this.selection.fitTemplateTo(printer, this.context.templates());
    if (replacement) {
      this.templateChange.emit(replacement.id);
    }
    this.printerChange.emit(id);
    this.feedback.success.set('');
  }

  protected async testPrint(): Promise<void> {
    const printer = this.printer();
    const template = this.template();
    if (!printer || !template) {
      this.feedback.refuse('Select a printer and template first.');
      return;
    }
    const profile = profileOf(template);
    await this.testing.run(() =>
      this.feedback.attempt('Test print failed.', async () => {
        await this.client.testLabel(printer.id, profile, isSingleLabel(profile) ? 'SINGLE' : 'ROW', template.id);
        this.feedback.succeed('Test print sent.');
      }),
    );
  }
}
