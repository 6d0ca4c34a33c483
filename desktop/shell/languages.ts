import { execFileSync } from "node:child_process";

/** "zh_CN.UTF-8" as the tag "zh-CN"; none for the language-less "C" and "POSIX". */
function readLocaleName(name: string): string[] {
  const tag = name.replace(/[.@].*$/, "").replaceAll("_", "-");
  return tag === "" || tag === "C" || tag === "POSIX" ? [] : [tag];
}

function readMacLanguages(): string[] {
  try {
    const list = execFileSync("defaults", ["read", "-g", "AppleLanguages"], { encoding: "utf8" });
    return [...list.matchAll(/"?([A-Za-z][\w-]*)"?/g)].map((match) => match[1]!);
  } catch {
    return [];
  }
}

/** The languages that the user prefers, most preferred first; none where the browser has to be asked. */
export function readPreferredLanguages(env = process.env, platform = process.platform): string[] {
  if (platform === "darwin") return readMacLanguages();
  // Node.js answers with the format of dates there. The browser knows the language.
  if (platform === "win32") return [];
  const names = [
    ...(env["LANGUAGE"] ?? "").split(":"),
    env["LC_ALL"] || env["LC_MESSAGES"] || env["LANG"] || "",
  ];
  return [...new Set(names.flatMap(readLocaleName))];
}
