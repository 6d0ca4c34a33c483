#!/usr/bin/env node
import path from "node:path";
import { readUnchangedSources } from "./sources.js";

const root = path.resolve(import.meta.dirname, "../..");

if (process.features.typescript) {
  await import(isToolBuilt() ? "../out/index.js" : "./start.js");
} else {
  process.stderr.write(
    `Orvanta brings its own Node.js, but this is ${process.version}. Start it with: npx orvanta\n`,
  );
  process.exitCode = 1;
}

/** The built tool starts faster, but only the sources know what was changed in them since. */
function isToolBuilt() {
  const isAskedForSources = process.env["WORKFLOW_LOCAL_SOURCE_MODE"] === "1";
  return !isAskedForSources && readUnchangedSources(path.join(root, "cli/out"), root) !== undefined;
}
