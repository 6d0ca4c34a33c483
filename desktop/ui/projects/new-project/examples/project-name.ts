/** Puts the name of a project into its files, where it must not be read as anything but a name. */

const SCRIPT = /\.(?:json|[cm]?[jt]s)$/;

/**
 * `placeholder` is the name that stands in the content now, of letters and hyphens. Where it is a text of its
 * own, in double quotes, the new name becomes one, too.
 */
export function replaceProjectName(
  filePath: string,
  content: string,
  { placeholder, name }: { placeholder: string; name: string },
): string {
  const isPage = filePath.endsWith(".html");
  const quoted = `"${placeholder}"`;
  const pattern = new RegExp(`${quoted}|${placeholder}`, "g");
  // One pass: the new name may hold the old one.
  return content.replace(pattern, (found) => {
    if (isPage) return found === quoted ? serializeInlineScriptString(name) : escapeHtml(name);
    if (found === quoted) return SCRIPT.test(filePath) ? JSON.stringify(name) : `"${name}"`;
    return name;
  });
}

const SCRIPT_MARKS = /[<>&\u2028\u2029]/g;

/** A text for a script that stands in a page: nothing in it can end the script. */
export function serializeInlineScriptString(value: string): string {
  return JSON.stringify(value).replace(
    SCRIPT_MARKS,
    (mark) => `\\u${mark.charCodeAt(0).toString(16).padStart(4, "0")}`,
  );
}

const HTML_MARKS: Record<string, string> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

export function escapeHtml(value: string): string {
  return value.replace(/[&<>"']/g, (mark) => HTML_MARKS[mark]!);
}
