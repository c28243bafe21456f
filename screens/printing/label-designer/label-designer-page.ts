/*
 * Runs the label designer for the template named in the route. The page provides its own store,
 * which its child components share, and leaves loading and the question about leaving to it. Its
 * own part is the keyboard: arrow keys pressed anywhere in the window move the selected field,
 * unless a form control has the focus.
 */
import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { askBeforeClosing } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { listenToWindowKeys } from '#screens/shared/ui/window-keys';
import { PrintingPageShell } from '../frame/printing-page-shell';
import { StatusLine } from '../frame/status-line';
import { fieldId, type Point } from '../preview/label-geometry';
import { LabelPreview } from '../preview/label-preview';
import { PrintingPreview } from '../preview/printing-preview';
import { LabelDesignerStore } from './label-designer-store';
import { FIELD_KEYS, fieldLabel } from './label-objects';
import { ObjectProperties } from './object-properties';

const TEMPLATES_PAGE = '/settings/printing/templates';
const LONG_STEP_DOTS = 5;

/**
 * One-dot steps with y growing downwards. The partial type makes the lookup of other keys
 * undefined, which the handler has to check.
 */
const ARROW_STEPS: Partial<Record<string, Point>> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};

@Component({
  selector: 'app-label-designer-page',
  imports: [UI_KIT, LabelPreview, ObjectProperties, PrintingPageShell, PrintingPreview, RouterLink, StatusLine],
  providers: [LabelDesignerStore],
  templateUrl: './label-designer-page.html',
  styleUrl: './label-designer-page.css',
  host: { 'data-needs-width': '' },
})
export class LabelDesignerPage implements ConfirmsLeave {
  protected readonly store = inject(LabelDesignerStore);
  protected readonly addFieldKey = signal('customText');
  protected readonly templatesPage = TEMPLATES_PAGE;
  protected readonly fieldKeys = FIELD_KEYS;
  protected readonly fieldId = fieldId;
  protected readonly fieldLabel = fieldLabel;

  constructor() {
    // Passed as a function, so that changes are looked up when the question arises and not at
    // construction.
    askBeforeClosing(() => this.store.hasChanges());
    void this.store.open(inject(ActivatedRoute).snapshot.paramMap.get('templateId'));
    listenToWindowKeys((event) => {
      this.nudgeWithKeyboard(event);
    });
  }

  confirmLeave(): Promise<boolean> {
    return this.store.confirmLeaving();
  }

  private nudgeWithKeyboard(event: KeyboardEvent): void {
    const step = ARROW_STEPS[event.key];
    // Inside a control the arrow keys move the caret, step a number or change the choice, so they
    // must not move the field as well.
    const isInControl = event.target instanceof Element && event.target.matches('input, textarea, select');
    if (step && !isInControl && this.store.field()) {
      // Shift with ArrowLeft gives -1 * 5, a move of five dots to the left.
      const dots = event.shiftKey ? LONG_STEP_DOTS : 1;
      // Keeps the arrow key from scrolling too. Keys that move nothing keep their usual effect, as
      // this runs only after the check.
      event.preventDefault();
      this.store.nudgeSelected(step.x * dots, step.y * dots);
    }
  }
}
