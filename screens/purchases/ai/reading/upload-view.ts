/*
 * Shows the upload template as a card, gives it the two injected stores, and asks its parent
 * through a valueless output to let the user choose files.
 */
import { Component, inject, output } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ReviewStore } from '../review-store';
import { BillReadingStore } from './bill-reading-store';

@Component({
  selector: 'app-upload-view',
  imports: [UI_KIT],
  templateUrl: './upload-view.html',
  styleUrl: './upload-view.css',
  host: { class: 'om-card' },
})
export class UploadView {
  readonly chooseFiles = output();

  protected readonly store = inject(BillReadingStore);
  protected readonly review = inject(ReviewStore);
}
