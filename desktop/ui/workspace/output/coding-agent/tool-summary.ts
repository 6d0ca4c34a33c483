/*
 * Puts a tool call into one line by matching the tool's name to a family and letting that family
 * describe the input. createToolSummary normalizes the name, findFamily searches the table, and
 * the describe function picks the most telling argument, or a general phrase if there is none. An
 * unknown tool falls back to the given title and then to a readable form of its own name. The
 * order of the table is part of the logic, since the first match wins.
 */
import {
  BookOpen,
  Bot,
  Database,
  FileDiff,
  FilePen,
  FilePlus,
  FileText,
  FolderOpen,
  Globe,
  ListChecks,
  MessageCircleMore,
  Search,
  SquareTerminal,
  Wrench,
  type LucideIcon,
} from "lucide-react";
import {
  appendOpenCodeTarget,
  normalizeSummaryText,
  openCodeAction,
  openCodeText,
  readFirstString,
  type ActivityStatus,
} from "../presentation/index.ts";
import {
  createConfigurationSummary,
  createKnowledgeSummary,
  createKvSummary,
  createMemorySummary,
} from "./data-tools.ts";

type Input = Record<string, unknown>;

/** Tools that do the same, whatever agent or plug-in has named them. */
interface ToolFamily {
  /** A tool has one of these names, alone or behind a prefix. */
  names?: string[];
  /** Or this word stands anywhere in its name. */
  word?: string;
  Icon: LucideIcon;
  /**
   * Passed on to the presentation as it is; several families may share one, such as "storage" or
   * "web".
   */
  kind: string;
  describe(input: Input, status: ActivityStatus): string;
}

/**
 * The order ranks the keys: the first one with usable text wins, and a blank filePath gives way to
 * path.
 */
const FILE_KEYS = ["filePath", "file_path", "path", "file"];
/**
 * An explicit path goes before the working directory, which tells less about what the call looks
 * at.
 */
const FOLDER_KEYS = ["path", "directory", "dir", "workdir", "cwd"];

/** Names are looked up in this order. */
const FAMILIES: ToolFamily[] = [
  {
    names: ["read"],
    Icon: FileText,
    kind: "read",
    describe(input, status) {
      const target = readFirstString(input, ...FILE_KEYS);
      return target
        ? openCodeAction("readTarget", status, { target })
        : openCodeAction("readFiles", status);
    },
  },
  {
    names: ["grep", "glob", "search", "codesearch", "code_search"],
    Icon: Search,
    kind: "search",
    // Query and folder are each optional, which makes four wordings. With a blank pattern, query
    // "rye" and path "src" the title is "Searched for rye in src".
    describe(input, status) {
      const query = readFirstString(input, "pattern", "query", "search", "text");
      const directory = readFirstString(input, ...FOLDER_KEYS);
      if (query && directory) return openCodeAction("searchQueryIn", status, { query, directory });
      if (query) return openCodeAction("searchQuery", status, { query });
      return directory
        ? openCodeAction("searchFilesIn", status, { directory })
        : openCodeAction("searchFiles", status);
    },
  },
  {
    names: ["list", "ls"],
    Icon: FolderOpen,
    kind: "list",
    describe(input, status) {
      const directory = readFirstString(input, ...FOLDER_KEYS);
      return directory
        ? openCodeAction("listFilesIn", status, { directory })
        : openCodeAction("listFiles", status);
    },
  },
  {
    names: ["bash", "shell", "command", "exec", "execute"],
    Icon: SquareTerminal,
    kind: "command",
    // The command may span several lines; createToolSummary brings it down to one afterwards.
    describe(input, status) {
      const command = readFirstString(input, "command", "cmd", "script");
      return command
        ? openCodeAction("runCommandValue", status, { command })
        : openCodeAction("runCommand", status);
    },
  },
  {
    names: ["edit", "replace"],
    Icon: FilePen,
    kind: "edit",
    describe(input, status) {
      const target = readFirstString(input, ...FILE_KEYS);
      return target
        ? openCodeAction("editTarget", status, { target })
        : openCodeAction("editFile", status);
    },
  },
  {
    names: ["write", "create_file"],
    Icon: FilePlus,
    kind: "write",
    describe(input, status) {
      const target = readFirstString(input, ...FILE_KEYS);
      return target
        ? openCodeAction("writeTarget", status, { target })
        : openCodeAction("writeFile", status);
    },
  },
  {
    names: ["patch", "apply_patch", "multiedit", "multi_edit"],
    Icon: FileDiff,
    kind: "patch",
    // The input is left aside, so the title names no files for these tools.
    describe: (_, status) => openCodeAction("applyChanges", status),
  },
  {
    word: "knowledge_documents",
    Icon: BookOpen,
    kind: "knowledge",
    describe: createKnowledgeSummary,
  },
  { word: "global_memory", Icon: BookOpen, kind: "knowledge", describe: createMemorySummary },
  { word: "kv_store", Icon: Database, kind: "storage", describe: createKvSummary },
  {
    word: "host_project_configuration",
    Icon: Database,
    kind: "storage",
    describe: createConfigurationSummary,
  },
  {
    names: ["webfetch", "web_fetch", "fetch"],
    Icon: Globe,
    kind: "web",
    describe(input, status) {
      const target = readFirstString(input, "url", "uri");
      return target
        ? openCodeAction("fetchTarget", status, { target })
        : openCodeAction("fetchPage", status);
    },
  },
  {
    names: ["websearch", "web_search"],
    Icon: Globe,
    kind: "web",
    // Reached by the whole names alone: "docs_web_search" has the ending "_search" and is caught
    // earlier by the file search.
    describe(input, status) {
      const query = readFirstString(input, "query", "search", "text");
      return query
        ? openCodeAction("searchWebQuery", status, { query })
        : openCodeAction("searchWeb", status);
    },
  },
  {
    names: ["todowrite", "todo_write", "todoread", "todo_read"],
    Icon: ListChecks,
    kind: "todo",
    // Reading the list is told in the same words as writing it.
    describe: (_, status) => openCodeAction("updateTaskList", status),
  },
  {
    names: ["task", "subtask", "agent"],
    Icon: Bot,
    kind: "task",
    // The prompt is the last choice, after the description and the title.
    describe(input, status) {
      const description = readFirstString(input, "description", "title", "prompt");
      return appendOpenCodeTarget(openCodeAction("runSubtask", status), description);
    },
  },
  {
    names: ["question"],
    Icon: MessageCircleMore,
    kind: "question",
    describe: (_, status) => openCodeAction("askQuestion", status),
  },
];

interface ToolSummary {
  Icon: LucideIcon;
  kind: string;
  title: string;
}

/** One line that says what a tool does and with what. */
export function createToolSummary(
  toolName: string,
  input: Input,
  status: ActivityStatus,
  fallbackTitle: string,
): ToolSummary {
  const family = findFamily(toolName.toLowerCase().replaceAll(/[-.]/g, "_"));
  if (!family) {
    // An empty title has to fall through to the tool's name as well, which is why this tests for
    // truth and not just for undefined.
    const title = stripToolStatusPrefix(fallbackTitle) || humanizeToolName(toolName);
    return { Icon: Wrench, kind: "tool", title: normalizeSummaryText(title) };
  }
  // The function is taken off its family and called alone, so a describe in the table must not use
  // "this".
  const { Icon, kind, describe } = family;
  return { Icon, kind, title: normalizeSummaryText(describe(input, status)) };
}

/** A whole name says more than its ending: "web_search" searches the web, "docs_web_search" files. */
function findFamily(name: string): ToolFamily | undefined {
  // The first pass takes whole names from the entire table; the second takes endings and contained
  // words, in table order. "my_kv_store_read" ends in "_read" and becomes a file read, because
  // that family stands before the one for "kv_store", while "my_kv_store" reaches the latter.
  // "reader" matches neither way, as an ending needs its underscore. For a family with a word, its
  // names are not tried as endings, so a family should set one or the other.
  return (
    FAMILIES.find(({ names }) => names?.includes(name)) ??
    FAMILIES.find(({ names = [], word }) =>
      word ? name.includes(word) : names.some((other) => name.endsWith(`_${other}`)),
    )
  );
}

/**
 * Removes a status in front, so "Running TOOL:  deploy" becomes "deploy". A title that is nothing
 * but the prefix becomes empty and lets the tool's name take over.
 */
function stripToolStatusPrefix(title: string): string {
  return title.replace(/^(?:running|completed|failed)\s+tool:\s*/i, "").trim();
}

/** Such as "Docs list Pages" for "mcp__docs__listPages". */
function humanizeToolName(name: string): string {
  // The prefix goes first, while its underscores are still there to be matched. "docs__listPages"
  // then becomes "docs listPages", and the step from a small letter or digit to a capital is split
  // last, giving "docs list Pages".
  const words = normalizeSummaryText(
    name
      .replace(/^mcp__/, "")
      .replaceAll(/[_./:-]+/g, " ")
      .replaceAll(/([a-z\d])([A-Z])/g, "$1 $2"),
  );
  // A name made of separators alone, such as "--", leaves no words and gets the general text,
  // which also keeps the index below from hitting an empty string.
  return words ? words[0]!.toUpperCase() + words.slice(1) : openCodeText("toolActivity");
}
