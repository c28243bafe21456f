/** Whether a wait of at most that length still runs. One that seems longer began before the clock was put back. */
export function isWaiting(until: number, longestMs: number): boolean {
  const left = until - Date.now();
  return left > 0 && left <= longestMs;
}
