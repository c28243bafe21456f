import { computed, inject, Injectable } from '@angular/core';
import { AccessService } from '#screens/shared/access/access-service';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { failureText } from '#screens/shared/format/failure-text';
import { Busy } from '#screens/shared/state/busy';

/** Prints a stored bill or exchange again and says how that went. */
@Injectable({ providedIn: 'root' })
export class SaleReprint {
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  private readonly job = new Busy();

  readonly printing = this.job.active;
  readonly canReprint = computed(() => this.access.canAction('SALES_REPRINT'));

  async reprint(saleId: string | undefined): Promise<void> {
    const pos = desktopBridge()?.pos;
    if (!saleId || !pos || !this.canReprint()) {
      return;
    }
    const message = await this.job.run(() =>
      pos.reprintSale(saleId).then(
        (result) => result.message,
        (failure: unknown) => failureText(failure, 'Reprint failed.'),
      ),
    );
    if (message) {
      await this.boxes.alert(message);
    }
  }
}
