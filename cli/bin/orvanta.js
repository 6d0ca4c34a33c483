#!/usr/bin/env node
import { existsSync } from "node:fs";
import path from "node:path";
import { readUnchangedSources } from "./sources.js";

const root = path.resolve(import.meta.dirname, "../..");

if (process.features.typescript) {
  await import(isToolBuilt() ? "../out/index.js" : "./start.js");
} else {
  process.stderr.write(`${explainOtherNode()}\n`);
  process.exitCode = 1;
}

/** The built tool starts faster, but only the sources know what was changed in them since. */
function isToolBuilt() {
  const isAskedForSources = process.env["WORKFLOW_LOCAL_SOURCE_MODE"] === "1";
  return !isAskedForSources && readUnchangedSources(path.join(root, "cli/out"), root) !== undefined;
}

/** A project that has this command among its own packages starts it with whatever Node.js the machine has. */
function explainOtherNode() {
  if (!existsSync(path.join(root, "node_modules/node/bin"))) {
    return `Orvanta's own Node.js is missing, and this is ${process.version}. npm leaves it out where it was told ignore-scripts=true. In the folder ${quote(root)}, run: npm install --ignore-scripts=false`;
  }
  const command = ["npx", "--prefix", root, "orvanta", ...process.argv.slice(2)]
    .map(quote)
    .join(" ");
  return `Orvanta brings its own Node.js, but this is ${process.version}. Start it with: ${command}`;
}

function quote(word) {
  return /^[\w@+=:,./-]+$/.test(word) ? word : `"${word.replaceAll('"', '\\"')}"`;
}
