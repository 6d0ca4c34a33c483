import { readFileSync } from "node:fs";
import path from "node:path";

/**
 * What the window shows while the application is built, when it runs from its sources: the beginning of the
 * page, which needs none of its files. Nothing when there are no sources; then the page comes at once.
 */
export function readStartPage(sourceFolder: string): string | undefined {
  try {
    const page = readFileSync(path.join(sourceFolder, "index.html"), "utf8");
    const icon = readFileSync(path.join(sourceFolder, "public/brand/orvanta-icon.svg"), "base64");
    return page
      .replaceAll(/<script type="module".*?<\/script>|<link .*?>|<!--.*?-->/gs, "")
      .replace("/brand/orvanta-icon.svg", `data:image/svg+xml;base64,${icon}`);
  } catch {
    return undefined;
  }
}
