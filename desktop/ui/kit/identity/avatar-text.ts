/**
 * Makes up to two capital initials from the first field that isn't blank.
 */
export interface Identity {
  displayName?: string | null;
  email?: string | null;
  userId?: string | null;
}

/** The initials of somebody without a picture. */
export function getAvatarFallbackText(
  identity: Identity | null | undefined,
  defaultText = "OV",
): string {
  const source = [identity?.displayName, identity?.email, identity?.userId]
    .map((text) => text?.trim())
    .find(Boolean);
  if (!source) return defaultText;
  const [name = ""] = source.split("@");
  const words = name.split(/[\s._-]+/u).filter(Boolean);
  // Spread, a string falls into code points, so "🦆" stays whole. "..." has no words, and the name
  // itself gives "..".
  const initials =
    words.length > 1
      ? words.slice(0, 2).map((word) => [...word][0])
      : [...(words[0] ?? name)].slice(0, 2);
  return initials.join("").toUpperCase();
}
