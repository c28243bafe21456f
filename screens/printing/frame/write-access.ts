import { computed, inject, type Signal } from '@angular/core';
import { AccessService } from '#screens/shared/access/access-service';

/** Whether the signed-in role may store printing settings. Looking, previews and test prints need no such right. */
export function injectWriteAccess(): Signal<boolean> {
  const access = inject(AccessService);
  return computed(() => access.canFeature('feature.settings.printing', 'SETTINGS', true));
}
