/** The files of a project as a tree, the part of it that a search leaves, and the rows that are shown. */
import { compareStrings } from "@orvanta/shared/i18n/page";
import { matchesSearch } from "@orvanta/shared/text-search";
import type { LocalFileEntry } from "../../../../host/local-projects/types.ts";

/** There is one only where files are below it. */
interface FileTreeDirectory {
  kind: "directory";
  name: string;
  path: string;
  children: FileTreeNode[];
}

export interface FileTreeFile {
  kind: "file";
  name: string;
  /** Exactly as the file is listed. */
  path: string;
  file: LocalFileEntry;
}

export type FileTreeNode = FileTreeDirectory | FileTreeFile;

export function buildFileTree(files: LocalFileEntry[]): FileTreeNode[] {
  const roots: FileTreeNode[] = [];
  const directories = new Map<string, FileTreeDirectory>();
  for (const file of files) {
    const segments = file.path.split("/").filter(Boolean);
    const name = segments.pop();
    if (name === undefined) continue;
    let siblings = roots;
    let path = "";
    for (const segment of segments) {
      path = path === "" ? segment : `${path}/${segment}`;
      let directory = directories.get(path);
      if (!directory) {
        directory = { kind: "directory", name: segment, path, children: [] };
        directories.set(path, directory);
        siblings.push(directory);
      }
      siblings = directory.children;
    }
    siblings.push({ kind: "file", name, path: file.path, file });
  }
  sortTreeNodes(roots);
  return roots;
}

function sortTreeNodes(nodes: FileTreeNode[]): void {
  nodes.sort(
    (left, right) => left.kind.localeCompare(right.kind) || compareStrings(left.name, right.name),
  );
  for (const node of nodes) if (node.kind === "directory") sortTreeNodes(node.children);
}

/** What a search leaves of a tree keeps its order: nothing is sorted again while the user types. */
export function filterFileTree(nodes: FileTreeNode[], search: string): FileTreeNode[] {
  if (search === "") return nodes;
  return nodes.flatMap((node): FileTreeNode[] => {
    if (node.kind === "file") return matchesSearch([node.path], search) ? [node] : [];
    const children = filterFileTree(node.children, search);
    return children.length > 0 ? [{ ...node, children }] : [];
  });
}

export function countFiles(nodes: FileTreeNode[]): number {
  return nodes.reduce(
    (count, node) => count + (node.kind === "file" ? 1 : countFiles(node.children)),
    0,
  );
}

/** One line of the tree as it is shown. */
export interface FileTreeRow {
  node: FileTreeNode;
  /** 0 for the roots. */
  depth: number;
  isExpanded: boolean;
}

/** A directory comes directly before what it holds. */
export function listFileTreeRows(
  nodes: FileTreeNode[],
  isExpanded: (path: string) => boolean,
  depth = 0,
): FileTreeRow[] {
  return nodes.flatMap((node) => {
    const row = { node, depth, isExpanded: node.kind === "directory" && isExpanded(node.path) };
    if (node.kind === "file" || !row.isExpanded) return [row];
    return [row, ...listFileTreeRows(node.children, isExpanded, depth + 1)];
  });
}

/** The directories that hold a file, from the outermost on. */
export function listParentPaths(path: string): string[] {
  const segments = path.split("/").filter(Boolean);
  return segments.slice(0, -1).map((_, index) => segments.slice(0, index + 1).join("/"));
}

/** The directories with one of the given files somewhere below them, as far as the tree has it. */
export function findDirectoriesOf(nodes: FileTreeNode[], filePaths: string[]): Set<string> {
  return new Set(filePaths.filter((path) => holdsFile(nodes, path)).flatMap(listParentPaths));
}

function holdsFile(nodes: FileTreeNode[], path: string): boolean {
  return nodes.some((node) =>
    node.kind === "file"
      ? node.path === path
      : path.startsWith(`${node.path}/`) && holdsFile(node.children, path),
  );
}
