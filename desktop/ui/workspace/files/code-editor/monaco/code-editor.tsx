import { useEffect, useEffectEvent, useRef } from "react";
import { joinClassNames } from "../../../../kit/theme/index.ts";
import { registerUnsavedWork } from "../../../../kit/unsaved-work/index.ts";
import { updateFileContent, useDesktopStore, type DesktopState } from "../../../../store/index.ts";
import styles from "./code-editor.module.css";
import { registerLibraries } from "./language-services.ts";
import { openCodeEditor } from "./open-code-editor.ts";
import { showTheme } from "./themes.ts";

interface CodeEditorProps {
  /** Of a loaded file. Another one needs another editor: give it a key of its own. */
  path: string;
  language: string;
  isReadOnly: boolean;
  isDark: boolean;
}

/** An editor for one file, with its own history. What is typed and what is stored are always the same. */
export function CodeEditor({ path, language, isReadOnly, isDark }: CodeEditorProps) {
  const container = useRef<HTMLDivElement>(null);

  const open = useEffectEvent((text = "") =>
    openCodeEditor(container.current!, {
      path,
      text,
      language,
      isReadOnly,
      isDark,
      onChange: (newText) => updateFileContent(path, newText),
    }),
  );
  useEffect(() => {
    const now = useDesktopStore.getState();
    registerLibraries(path, now.savedFileContents);
    const opened = open(readText(now, path));
    // Not through a render: by then the user may have typed more, which an older text would undo.
    const stop = useDesktopStore.subscribe((state, previous) => {
      if (state.savedFileContents !== previous.savedFileContents) {
        registerLibraries(path, state.savedFileContents);
        opened.endUndoStep();
      }
      if (state.files === previous.files) return;
      const text = readText(state, path);
      if (text !== undefined) opened.setText(text);
    });
    const leave = registerUnsavedWork({
      // For a moment the editor of the last file is still there when another one is selected.
      getValue: () =>
        useDesktopStore.getState().selectedFilePath === path ? opened.getText() : undefined,
    });
    return () => {
      void leave();
      stop();
      opened.close();
    };
  }, [path]);
  useEffect(() => showTheme(isDark), [isDark]);

  // The component's class brings its colours to its menus, which it draws beside the editor itself.
  return <div ref={container} className={joinClassNames(styles.editor, "monaco-component")} />;
}

function readText({ files }: DesktopState, path: string): string | undefined {
  return files.find((file) => file.path === path)?.content;
}
