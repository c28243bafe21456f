/** One of the values that a control offers. */
export interface Option<Value> {
  value: Value;
  label: string;
  icon?: string;
  /** A count or a few words shown after the label. */
  note?: string | number;
  disabled?: boolean;
}
