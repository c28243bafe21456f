import type {
  BillRole,
  BillTemplate,
  Template,
  TemplateDesign,
  TemplateExportResult,
  TemplateImportResult,
  TemplateSyncResult,
  TemplateType,
} from '../../templates/template.ts';

/** The label and bill templates of this computer. */
export interface TemplatesApi {
  list(type?: TemplateType): Template[];
  get(id: string): Template | null;
  duplicate(input: { id: string; name?: string; code?: string }): Template;
  rename(input: { id: string; name: string }): Template;
  delete(id: string): void;
  import(type: TemplateType): TemplateImportResult;
  export(id: string): TemplateExportResult;
  /** A bill template becomes the default of its own role; the answer is the standard bill's default all the same. */
  setDefault(input: { type: TemplateType; id: string }): Template | null;
  assignBillRole(input: { id: string; role: BillRole }): BillTemplate;
  updateBillDesign(input: { id: string; design: TemplateDesign }): BillTemplate;
  getDefault(type: TemplateType): Template | null;
  refreshSystem(): TemplateSyncResult;
}
