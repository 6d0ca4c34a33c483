import { editor } from "monaco-editor/editor.js";
import { releaseTab } from "../../../../kit/focus/index.ts";
import { hearFindKeys } from "./find-keys.ts";
import { checkJsonFile, createFileUri } from "./language-services.ts";
import { goToDestination } from "./other-files.ts";
import { listEdits } from "./text-edits.ts";
import { defineWorkflowThemes, getThemeName } from "./themes.ts";

interface CodeEditorOptions {
  path: string;
  text: string;
  language: string;
  isReadOnly: boolean;
  isDark: boolean;
  /** Called for what the user changes, not for what `setText` does. */
  onChange(text: string): void;
}

interface OpenCodeEditor {
  getText(): string;
  /**
   * Takes over a text from outside. Only what differs is replaced, so that the cursor stays. One that comes in
   * answer to a change takes the place of all that can be undone: one Ctrl+Z too many would bring back a text that
   * is no longer valid.
   */
  setText(text: string): void;
  /** To be called when the text is saved: to undo what was typed since leads back to it. */
  endUndoStep(): void;
  close(): void;
}

/** Where the user left the last file, to whose editor they may come back from another view. */
let lastPlace: { address: string; state: editor.ICodeEditorViewState | null } | undefined;

export function openCodeEditor(
  container: HTMLElement,
  { path, text, language, isReadOnly, isDark, onChange }: CodeEditorOptions,
): OpenCodeEditor {
  defineWorkflowThemes();
  if (language === "json") checkJsonFile(path);
  const model = editor.createModel(text, language, createFileUri(path));
  model.updateOptions({
    bracketColorizationOptions: { enabled: false, independentColorPoolPerBracketType: false },
  });
  // A text that has tabs between its words may need them, too.
  const followIndentation = () => model.detectIndentation(!model.getValue().includes("\t"), 2);
  followIndentation();
  const instance = editor.create(container, {
    model,
    theme: getThemeName(isDark),
    readOnly: isReadOnly,
    domReadOnly: isReadOnly,
    accessibilitySupport: "on",
    // With it, the excerpt that screen readers get would now and then be taken for the user's selection.
    editContext: false,
    fontFamily: getComputedStyle(container).fontFamily,
    fontSize: 12.5,
    fontLigatures: true,
    lineHeight: 20,
    lineNumbersMinChars: 3,
    glyphMargin: true,
    lineDecorationsWidth: 20,
    renderLineHighlight: "all",
    minimap: { enabled: false },
    folding: false,
    wordWrap: "off",
    // For screen readers it would wrap a file of very long lines all the same.
    wordWrapOverride1: "off",
    padding: { top: 8, bottom: 8 },
    scrollBeyondLastLine: false,
    smoothScrolling: true,
    scrollbar: {
      verticalScrollbarSize: 7,
      horizontalScrollbarSize: 7,
      alwaysConsumeMouseWheel: false,
      useShadows: false,
    },
    renderWhitespace: "none",
    overviewRulerBorder: false,
    hideCursorInOverviewRuler: true,
    automaticLayout: true,
    fixedOverflowWidgets: true,
    // Elsewhere than in programs, whoever presses Enter wants a new line, and "1" may be all of a price.
    acceptSuggestionOnEnter: language.endsWith("script") ? "smart" : "off",
    wordBasedSuggestions: /^(markdown|plaintext)$/.test(language) ? "off" : "matchingDocuments",
  });
  tellChineseWords(instance, model);
  // A new file often begins with it.
  instance.onDidPaste(followIndentation);
  if (!isReadOnly) {
    const widget = instance.getDomNode()!;
    releaseTab(widget, widget.querySelector("[role=textbox]")!);
  }
  hearFindKeys(instance);
  const address = model.uri.toString();
  if (lastPlace?.address === address) instance.restoreViewState(lastPlace.state);
  goToDestination(instance, path);

  const readModel = () => model.getValue(editor.EndOfLinePreference.TextDefined, true);
  // The model gives all lines one ending. A text that is as it came keeps those that it came with.
  let given = { text, inModel: readModel() };
  let currentText = text;
  let isTakingOver = false;
  let isTelling = false;
  model.onDidChangeContent(() => {
    if (isTakingOver) return;
    const inModel = readModel();
    currentText = inModel === given.inModel ? given.text : inModel;
    isTelling = true;
    onChange(currentText);
    isTelling = false;
  });

  return {
    getText: () => currentText,
    setText(newText) {
      if (newText === currentText) return;
      isTakingOver = true;
      if (isTelling) model.setValue(newText);
      else replaceWhatChanged(model, newText);
      isTakingOver = false;
      followIndentation();
      given = { text: newText, inModel: readModel() };
      currentText = newText;
    },
    endUndoStep: () => model.pushStackElement(),
    close() {
      lastPlace = { address, state: instance.saveViewState() };
      instance.dispose();
      model.dispose();
    },
  };
}

/** Words, and steps that can be undone, end at blanks, of which Chinese has none. */
function tellChineseWords(instance: editor.ICodeEditor, model: editor.ITextModel): void {
  const isChinese = (text: string) => /[\u3000-\u9fff]/.test(text);
  const findWords = (text: string) => {
    // Where there is no Chinese, it would only change how far the keys go in programs.
    if (isChinese(text)) instance.updateOptions({ wordSegmenterLocales: "zh" });
  };
  findWords(model.getValue());
  model.onDidChangeContent(({ changes }) => changes.forEach(({ text }) => findWords(text)));
  instance.onDidCompositionEnd(() => {
    const { lineNumber, column } = instance.getPosition()!;
    if (isChinese(model.getLineContent(lineNumber).charAt(column - 2))) model.pushStackElement();
  });
}

function replaceWhatChanged(model: editor.ITextModel, newText: string): void {
  const oldLines = model.getLinesContent();
  const newLines = newText.replace(/^\uFEFF/, "").split(/\r\n|\r|\n/);
  const { CRLF, LF } = editor.EndOfLineSequence;
  const windowsEnds = newText.split("\r\n").length - 1;
  model.setEOL(2 * windowsEnds >= newLines.length ? CRLF : LF);
  model.pushStackElement();
  // With any edit the component takes away the blanks of a line that it has begun. The user is about to type there.
  model.updateOptions({ trimAutoWhitespace: false });
  model.pushEditOperations(null, listEdits(oldLines, newLines), () => null);
  model.updateOptions({ trimAutoWhitespace: true });
  model.pushStackElement();
}
