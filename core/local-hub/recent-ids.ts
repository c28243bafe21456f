const MOST_REMEMBERED = 5000;

/** The latest event ids, by which a repeated event is known. */
export class RecentIds {
  private readonly ids = new Set<string>();

  /** False when the id is already there. */
  remember(id: string): boolean {
    if (this.ids.has(id)) {
      return false;
    }
    this.ids.add(id);
    if (this.ids.size > MOST_REMEMBERED) {
      this.ids.delete(this.ids.values().next().value ?? '');
    }
    return true;
  }
}
