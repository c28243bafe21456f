/** A text as its lower-case words. An apostrophe stays in its word, so that "Men's" holds no size S. */
export function wordsOf(text: string): string[] {
  return (
    text
      .toLowerCase()
      .replaceAll('’', "'")
      .match(/[\p{L}\p{M}\p{N}]+(?:'\p{L}+)*/gu) ?? []
  );
}

/** Answers the test of whether a name stands in one of the texts as whole words: "Cap" is not in "Ladies Capri". */
export function namedIn(texts: readonly string[]): (name: string) => boolean {
  const lines = texts.map(wordsOf);
  const allWords = new Set(lines.flat());
  const haystack = lines.map((words) => ` ${words.join(' ')} `).join('\n');
  return (name) => {
    const words = wordsOf(name);
    return words.length > 0 && words.every((word) => allWords.has(word)) && haystack.includes(` ${words.join(' ')} `);
  };
}
