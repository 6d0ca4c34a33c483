/**
 * The editor checks and completes in threads of its own, each of which starts when it is first needed. The
 * build finds their files by these very expressions.
 */
window.MonacoEnvironment = {
  getWorker(_moduleId, label) {
    switch (label) {
      case "typescript":
      case "javascript":
        return new Worker(
          new URL("monaco-editor/languages/features/typescript/ts.worker.js", import.meta.url),
          { type: "module" },
        );
      case "json":
        return new Worker(
          new URL("monaco-editor/languages/features/json/json.worker.js", import.meta.url),
          { type: "module" },
        );
      default:
        return new Worker(new URL("monaco-editor/editor/editor.worker.js", import.meta.url), {
          type: "module",
        });
    }
  },
};
