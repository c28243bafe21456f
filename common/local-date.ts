export const DAY_MS = 24 * 60 * 60 * 1000;

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}

/** The business day of a moment, as YYYY-MM-DD in this computer's time zone. */
export function localDate(moment: number | Date = Date.now()): string {
  const date = new Date(moment);
  return `${localMonth(date)}-${twoDigits(date.getDate())}`;
}

/** YYYY-MM in this computer's time zone. */
export function localMonth(moment: number | Date = Date.now()): string {
  const date = new Date(moment);
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}`;
}

export function startOfLocalDay(moment: number | Date = Date.now()): number {
  return new Date(moment).setHours(0, 0, 0, 0);
}

export function startOfLocalDayAfter(moment: number | Date, days: number): number {
  const date = new Date(moment);
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days).getTime();
}

/** The start of a YYYY-MM-DD day; NaN for any other text. */
export function localMidnight(date: string): number {
  return new Date(`${date}T00:00:00`).getTime();
}

/** How a date without a time is stored as a moment: noon stays on its day under any clock change. */
export function localNoon(date: string): number {
  return new Date(`${date}T12:00:00`).getTime();
}

/** The 14 digits YYYYMMDDHHMMSS of a moment in UTC. */
export function utcDigits(moment: number = Date.now()): string {
  return new Date(moment).toISOString().replace(/\D/g, '').slice(0, 14);
}
