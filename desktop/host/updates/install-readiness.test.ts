/*
 * Checks which places of a macOS bundle allow it to be replaced, and which reason is given for the
 * others.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { resolveMacAppInstallReadiness } from "./install-readiness.ts";

test("macOS replaces an application only where it lies in a folder for applications", () => {
  const program = "Orvanta.app/Contents/MacOS/orvanta";
  // Paths are compared normalized and without regard to case, so /APPLICATIONS//./ passes. Whole
  // folder names must match, so /ApplicationsOld doesn't.
  const cases: [executablePath: string | undefined, reason?: string, isParentWritable?: boolean][] =
    [
      [`/Applications/${program}`],
      [`/APPLICATIONS//./${program}`],
      [`/Users/ana/Applications/${program}`],
      [`/Applications/${program}`, "not-writable", false],
      [`/private/var/AppTranslocation/1/d/${program}`, "app-translocation"],
      [`/Users/ana/Downloads/${program}`, "downloads"],
      [`/Volumes/Orvanta 1.2/${program}`, "mounted-volume"],
      [`/Users/ana/Desktop/${program}`, "not-in-applications"],
      [`/ApplicationsOld/${program}`, "not-in-applications"],
      [undefined, "unknown"],
    ];
  // Writability defaults to true here, which keeps the lookup on the real disk out of the test.
  for (const [executablePath, reason, isParentWritable = true] of cases) {
    const readiness = resolveMacAppInstallReadiness({
      platform: "darwin",
      isPackaged: true,
      executablePath,
      homeDirectory: "/Users/ana",
      isParentWritable,
    });
    assert.equal("reason" in readiness ? readiness.reason : undefined, reason, executablePath);
    // Without a path both sides are undefined; otherwise the bundle's folder is expected, not the
    // program inside it.
    assert.equal(readiness.appPath?.endsWith("Orvanta.app"), executablePath && true);
  }
});
