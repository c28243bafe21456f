/*
 * Describes a label template in two shapes: the input, which carries its layout as JSON text, and
 * the listed row, which adds where the template comes from, its version and its sync state.
 */
import type { LabelTemplateRow } from '../templates/label-template-row.ts';
import type { LabelProfileCode } from './label-profiles.ts';

export interface LabelTemplateInput {
  templateCode: string;
  templateName: string;
  labelProfile: LabelProfileCode;
  labelWidth: number;
  labelHeight: number;
  paperType: string;
  dpi: number;
  layoutJson: string;
  isDefault?: boolean;
  isActive?: boolean;
}

/** A template row with what the template store knows about it. */
export interface ListedLabelTemplate extends LabelTemplateRow {
  source: 'SHOP' | 'SYSTEM';
  version: number;
  shop_id: string | null;
  based_on_template_id: string | null;
  based_on_version: number | null;
  sync_status: string;
}
