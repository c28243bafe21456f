export interface Tag {
  label: string;
  removeLabel: string;
  remove: () => void;
}

export interface TagSuggestion {
  label: string;
  note?: string;
  /** It stands for a value that does not exist yet. */
  isNew?: boolean;
  choose: () => void;
}
