/*
 * Shows a purchase status as a tag whose tone follows the status.
 */
import { Component, computed, input } from '@angular/core';
import type { PurchaseStatus } from '#common/purchases/purchase';
import type { Tone } from '#screens/shared/ui/tone';

/**
 * The Record type makes a new status without a tone a compile error. The details page uses the
 * same table.
 */
export const STATUS_TONES: Record<PurchaseStatus, Tone> = {
  DRAFT: 'warning',
  VERIFIED: 'success',
  POSTED: 'success',
  CANCELLED: 'neutral',
};

@Component({
  selector: 'app-purchase-status',
  template: '{{ status() }}',
  host: { class: 'om-tag', '[attr.data-tone]': 'tone()' },
})
export class StatusTag {
  readonly status = input.required<PurchaseStatus>();

  protected readonly tone = computed(() => STATUS_TONES[this.status()]);
}
