/**
 * Whether a key is the letter of a shortcut, in upper or lower case. Keyboards for other scripts have none of the
 * Latin letters, so there the key in the letter's place counts. What is written with Alt held is a letter of its
 * own: "ś" isn't "s".
 */
export function isLetterKey({ key, keyCode, altKey }: KeyboardEvent, letter: string): boolean {
  const isLatin = /^\p{Script=Latin}$/u.test(key);
  if (isLatin || altKey) return key.toLowerCase() === letter;
  // Browsers fill the code from the Latin keyboard where the key has no Latin letter. That of "s" is F4.
  return keyCode === letter.toUpperCase().charCodeAt(0);
}
