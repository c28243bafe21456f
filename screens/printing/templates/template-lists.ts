import { LABEL_PROFILES } from '#common/labels/label-profiles';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import type { BillRole, BillTemplate } from '#common/templates/template';

export const billScenarios: readonly { role: BillRole; label: string }[] = [
  { role: 'STANDARD_COMBINED', label: 'Standard Bill' },
  { role: 'BILL_UNPAID', label: 'Billing Bill' },
  { role: 'PAYMENT_TOKEN', label: 'Cashier Bill' },
  { role: 'EXCHANGE_RECEIPT', label: 'Exchange Bill' },
];

/** One supplied template for each label stock: the default, else a downloaded one, else the first. */
export function systemLabels(templates: readonly ListedLabelTemplate[]): ListedLabelTemplate[] {
  return LABEL_PROFILES.flatMap((profile) => {
    const supplied = templates.filter((row) => row.source === 'SYSTEM' && row.label_profile === profile);
    return supplied.find((row) => row.is_default) ?? supplied.find((row) => row.cloud_template_id) ?? supplied[0] ?? [];
  });
}

export function myLabels(templates: readonly ListedLabelTemplate[]): ListedLabelTemplate[] {
  return templates.filter((row) => row.source !== 'SYSTEM');
}

/** The supplied template of the role and then the shop's own. */
export function billsFor(templates: readonly BillTemplate[], role: BillRole): BillTemplate[] {
  const own = templates.filter((bill) => bill.source === 'SHOP' && bill.role === role);
  return [...systemBillsFor(templates, role), ...own];
}

/** At most one, chosen as for labels. */
function systemBillsFor(templates: readonly BillTemplate[], role: BillRole): BillTemplate[] {
  const supplied = templates.filter((bill) => bill.source === 'SYSTEM' && bill.role === role);
  const shown = supplied.find((bill) => bill.isDefault) ?? supplied.find((bill) => bill.cloudTemplateId) ?? supplied[0];
  return shown ? [shown] : [];
}
