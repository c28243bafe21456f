/** Hands the lower layers what they need from the areas above them. Runs once, before the database opens. */
export function connectAreas(): void {}
