export const LABEL_BATCH_SIZES = [10, 20, 25, 50, 100] as const;

type PrintExecutionStatus =
  | 'RUNNING'
  | 'PAUSE_REQUESTED'
  | 'CANCEL_REQUESTED'
  | 'PAUSED'
  | 'CANCELLED'
  | 'COMPLETED'
  | 'FAILED'
  | 'RECOVERY_REQUIRED';

export interface PrintJobsRequest {
  ids: string[];
  printedBy?: string;
  templateId?: string;
  /** Replaces the number of copies of every chosen job. */
  copies?: number;
}

/** One run of label printing over chosen jobs. */
export interface PrintExecutionRow {
  id: string;
  job_ids_json: string;
  template_id_override: string | null;
  printed_by: string | null;
  status: PrintExecutionStatus;
  requested_labels: number;
  printed_labels: number;
  remaining_labels: number;
  batch_size: number;
  total_batches: number;
  completed_batches: number;
  current_printer_id: string | null;
  started_at: number;
  updated_at: number;
  completed_at: number | null;
  paused_at: number | null;
  cancelled_at: number | null;
  error_code: string | null;
  error_message: string | null;
}

/** The labels of an execution that went to the spooler as one job. */
export interface PrintBatchRow {
  id: string;
  execution_id: string;
  batch_number: number;
  requested: number;
  printed: number;
  remaining_after: number;
  status: 'SPOOLING' | 'ACCEPTED' | 'FAILED';
  printer_id: string;
  spooler_job_id: number | null;
  started_at: number;
  completed_at: number | null;
  paused_at: number | null;
  cancelled_at: number | null;
  error_code: string | null;
  error_message: string | null;
}

/** Such a run can be resumed while it has labels left. */
export function isStopped({ status }: PrintExecutionRow): boolean {
  return status === 'PAUSED' || status === 'RECOVERY_REQUIRED' || status === 'FAILED';
}
