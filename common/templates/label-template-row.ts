/*
 * Describes the stored form of a template: label rows add their own columns to the shared ones.
 * Flags are numbers and times may be null here, where the template types have booleans and plain
 * numbers.
 */
import type { TemplateSource } from './template.ts';

/** The columns that label and bill template rows share. */
export interface TemplateRow {
  id: string;
  is_default: number;
  is_active: number;
  created_at: number | null;
  updated_at: number | null;
  template_source: TemplateSource;
  cloud_template_id: string | null;
  cloud_version: number | null;
  cloud_template_role: string | null;
  is_system_template: number;
}

/** A row of `barcode_templates`. */
export interface LabelTemplateRow extends TemplateRow {
  template_code: string;
  template_name: string;
  label_width: number;
  label_height: number;
  paper_type: string;
  dpi: number;
  layout_json: string;
  label_profile: string;
  label_profile_id: string | null;
}
