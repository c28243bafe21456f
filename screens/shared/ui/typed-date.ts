const DAY_FIRST = /^(\d{1,2})[\s./-]+(\d{1,2})[\s./-]+(\d{4}|\d{2})$/;
const DIGITS_ONLY = /^(\d{2})(\d{2})(\d{4}|\d{2})$/;
const YEAR_FIRST = /^(\d{4})-(\d{1,2})-(\d{1,2})$/;

/** The YYYY-MM-DD of a date as people type it, day first. Undefined for any other text and for a day that never comes. */
export function readTypedDate(text: string): string | undefined {
  const typed = text.trim();
  const [, first = '', month = '', last = ''] =
    DAY_FIRST.exec(typed) ?? DIGITS_ONLY.exec(typed) ?? YEAR_FIRST.exec(typed) ?? [];
  const [year, day] = first.length === 4 ? [first, last] : [last, first];
  const date = `${year.padStart(4, '20')}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  const moment = new Date(`${date}T00:00:00Z`);
  return !Number.isNaN(moment.getTime()) && moment.toISOString().startsWith(date) ? date : undefined;
}
