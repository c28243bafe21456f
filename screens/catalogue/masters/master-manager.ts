/*
 * Shows one drawer that holds either the list of masters or the form for one of them, as
 * store.showsForm() decides. The store is injected, not created here, so the drawer works on the
 * state of whoever provides it. Closing the drawer and going back from the form both wait for the
 * parent's leave question before they touch that state.
 */
import { Component, inject, input } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { MasterForm } from './master-form';
import { MasterList } from './master-list';
import { MasterManagerStore } from './master-manager-store';

@Component({
  selector: 'app-master-manager',
  imports: [UI_KIT, MasterForm, MasterList],
  template: `
    @let definition = store.definition();
    <app-drawer
      heading="Manage {{ definition.pluralLabel }}"
      [subheading]="definition.description"
      [icon]="definition.icon"
      [error]="store.feedback.error()"
      (closed)="close()"
      (submitted)="store.save()"
    >
      @if (store.feedback.success(); as notice) {
        <app-banner tone="success">{{ notice }}</app-banner>
      }
      @if (store.showsForm()) {
        <app-master-form (back)="returnToList()" [appLockedWhile]="store.saving.active()" />
      } @else {
        <app-master-list />
      }
      @if (store.showsForm()) {
        <ng-container dialogFooter>
          <button appButton [disabled]="store.saving.active()" (click)="store.cancelForm()">Cancel</button>
          <button appButton="primary" type="submit" [busy]="store.saving.active()">Save</button>
        </ng-container>
      }
    </app-drawer>
  `,
})
export class MasterManager {
  /**
   * The input holds a function, so it is read in two steps: confirmLeave() gives the callback, and
   * the second pair of parentheses runs it. Awaiting the result accepts a plain boolean as well as
   * a promise.
   */
  readonly confirmLeave = input.required<() => boolean | Promise<boolean>>();

  protected readonly store = inject(MasterManagerStore);

  protected async close(): Promise<void> {
    if (await this.confirmLeave()()) {
      // Hiding comes only after a yes; on a no the drawer stays as it was, with the form's input.
      this.store.visible.set(false);
    }
  }

  protected async returnToList(): Promise<void> {
    if (await this.confirmLeave()()) {
      this.store.cancelForm();
    }
  }
}
