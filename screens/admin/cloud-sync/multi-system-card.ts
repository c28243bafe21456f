import { Component, computed, inject, input } from '@angular/core';
import type { ShopInfrastructureStatus } from '#common/network/infrastructure-status';
import { UI_KIT } from '#screens/shared/ui-kit';
import { CloudSyncStore } from './cloud-sync-store';
import { type SystemMode, systemModeOf } from './connection-form';

const MODE_LABELS: Record<SystemMode, string> = {
  SINGLE_TERMINAL: 'Single System',
  HOST: 'Main / Host System',
  CLIENT: 'Additional System',
};

@Component({
  selector: 'app-multi-system-card',
  imports: [UI_KIT],
  templateUrl: './multi-system-card.html',
  styleUrl: './multi-system-card.css',
})
export class MultiSystemCard {
  readonly status = input.required<ShopInfrastructureStatus>();

  protected readonly store = inject(CloudSyncStore);
  protected readonly form = this.store.form;
  protected readonly modes = Object.entries(MODE_LABELS);
  protected readonly activeModeLabel = computed(() => MODE_LABELS[systemModeOf(this.status())]);
}
