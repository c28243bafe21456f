import type { MessageBoxOptions } from '#screens/shared/dialogs/message-boxes';

export const OPERATION_FAILED = 'The operation could not be completed.';

export const CORRECT_THE_FIELDS = 'Please correct the highlighted fields before saving.';

export function deletionBox(heading: string): MessageBoxOptions {
  return { heading, acceptLabel: 'Delete', rejectLabel: 'Cancel', danger: true };
}

export function activationNotice(name: string, isActive: boolean): string {
  return `${name} ${isActive ? 'activated' : 'deactivated'}.`;
}
