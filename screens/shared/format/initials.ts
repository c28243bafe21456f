/** "Counter Staff One" gives "CS". */
export function initialsOf(name: string, fallback = 'U'): string {
  const words = name.split(/\s+/).filter(Boolean).slice(0, 2);
  return (
    words
      .map((word) => Array.from(word)[0])
      .join('')
      .toUpperCase() || fallback
  );
}
