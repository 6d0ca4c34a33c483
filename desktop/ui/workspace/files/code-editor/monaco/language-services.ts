import { editor, Uri } from "monaco-editor/editor.js";
import { jsonDefaults } from "monaco-editor/languages/features/json/register.js";
import {
  javascriptDefaults,
  typescriptDefaults,
} from "monaco-editor/languages/features/typescript/register.js";
import { readOpenProjectKey } from "../../../../store/index.ts";
import { COMPILER_OPTIONS, IGNORED_DIAGNOSTICS, TYPE_LIBRARIES } from "./program-types.ts";

typescriptDefaults.setCompilerOptions(COMPILER_OPTIONS);
typescriptDefaults.setDiagnosticsOptions({ diagnosticCodesToIgnore: IGNORED_DIAGNOSTICS });
javascriptDefaults.setCompilerOptions(COMPILER_OPTIONS);
for (const defaults of [typescriptDefaults, javascriptDefaults]) {
  // The component has a menu for them, but writes into the open file what belongs into another.
  defaults.setModeConfiguration({ ...defaults.modeConfiguration, codeActions: false });
}

/** More text takes longer than a second to read. What a larger project imports from itself may be anything. */
const MOST_PROGRAM_TEXT = 1_000_000;

/**
 * In a folder of its own, no file passes for a type library. Nor for that of another project: the compiler
 * reads a file anew only when its version has changed, and the first one of each is 1.
 */
function getProjectFolder(): string {
  return `/project/${readOpenProjectKey().replace(":", "/")}/`;
}

/** How the editor calls a file of the project. */
export function createFileUri(path: string): Uri {
  return Uri.from({ scheme: "file", path: getProjectFolder() + path });
}

/** Nothing for a type library. */
export function readFilePath({ path }: Uri): string | undefined {
  const folder = getProjectFolder();
  return path.startsWith(folder) ? path.slice(folder.length) : undefined;
}

/** Comments and a last comma are mistakes in all JSON files but those that tell a compiler what to do. */
export function checkJsonFile(path: string): void {
  const severity = /[jt]sconfig[^/]*\.json$/.test(path) ? "ignore" : "error";
  const options = jsonDefaults.diagnosticsOptions;
  if (options.comments === severity) return;
  jsonDefaults.setDiagnosticsOptions({ ...options, comments: severity, trailingCommas: severity });
}

/** Tells the editor what the open file can use: the type libraries, and the programs beside it. */
export function registerLibraries(openPath: string, savedTexts: Record<string, string>): void {
  // The component opens some by itself, to tell where a mistake comes from, and never closes them.
  for (const model of editor.getModels()) if (!model.isAttachedToEditor()) model.dispose();

  const libraries = new Map([...Object.entries(TYPE_LIBRARIES), ...listPrograms(savedTexts)]);
  const openName = createFileUri(openPath).toString();
  for (const defaults of [typescriptDefaults, javascriptDefaults]) {
    if (Object.keys(defaults.getExtraLibs()).some((name) => !libraries.has(name))) {
      defaults.setExtraLibs(
        Array.from(libraries, ([filePath, content]) => ({ filePath, content })),
      );
      continue;
    }
    for (const [name, text] of libraries) {
      // The open file is known as it is being typed. Every change here has all marks drawn anew.
      if (name !== openName) defaults.addExtraLib(text, name);
    }
  }
}

function listPrograms(savedTexts: Record<string, string>): [name: string, text: string][] {
  const programs = Object.entries(savedTexts).filter(([path]) => /\.[cm]?tsx?$/.test(path));
  const size = programs.reduce((sum, [, text]) => sum + text.length, 0);
  if (size > MOST_PROGRAM_TEXT) return [];
  return programs.map(([path, text]) => [createFileUri(path).toString(), text]);
}
