import type { Database } from 'better-sqlite3';

export interface BillTemplateSeed {
  id: string;
  name: string;
  purpose: 'SALES_BILL' | 'EXCHANGE';
  role: string;
  design: string;
  copyConfig: string;
}

export function singleCopy(label: string): string {
  return JSON.stringify({ enabled: false, defaultCopies: 1, copies: [{ index: 1, label, enabled: true }] });
}

export const CUSTOMER_AND_GOODS_COPIES = JSON.stringify({
  enabled: true,
  defaultCopies: 2,
  copies: [
    { index: 1, label: 'CUSTOMER COPY', enabled: true },
    { index: 2, label: 'GOODS COPY', enabled: true },
    { index: 3, label: 'OFFICE COPY', enabled: false },
  ],
});

export const TEMPLATE_ROLE_INDEX = `
  CREATE INDEX IF NOT EXISTS ix_receipt_template_role ON receipt_templates (template_role, is_active);`;

/** The designs in use for bills and for exchanges: the default template's, else the one changed last. */
export function designsInUse(database: Database): { bill: string; exchange: string } {
  const designFor = database
    .prepare<[string], string>(
      'SELECT settings_json FROM receipt_templates WHERE purpose = ? ORDER BY is_default DESC, updated_at DESC LIMIT 1',
    )
    .pluck();
  const bill = designFor.get('SALES_BILL') ?? '{}';
  return { bill, exchange: designFor.get('EXCHANGE') ?? bill };
}

/**
 * Inserts each template as default and active. One that exists becomes active and takes the seed's name, purpose
 * and role, and of the other columns only those in `alsoOverwrite`.
 */
export function seedBillTemplates(database: Database, seeds: BillTemplateSeed[], alsoOverwrite: string[]): void {
  const overwritten = ['name', 'purpose', 'template_role', 'is_active', ...alsoOverwrite];
  const upsert = database.prepare(`
    INSERT INTO receipt_templates (
      id, name, purpose, is_default, is_active, settings_json, created_at, updated_at, template_role, copy_config_json
    ) VALUES (@id, @name, @purpose, 1, 1, @design, @now, @now, @role, @copyConfig)
    ON CONFLICT (id) DO UPDATE SET ${overwritten.map((column) => `${column} = excluded.${column}`).join(', ')}
  `);
  const now = Date.now();
  for (const seed of seeds) {
    upsert.run({ ...seed, now });
  }
}
