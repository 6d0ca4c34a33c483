/** How many columns the steps of a workflow take: they stand below each other, paths side by side. */
import type { WorkflowStructureTreeItem } from "orvanta";

export function measureDiagramItem(item: WorkflowStructureTreeItem): number {
  switch (item.kind) {
    case "node":
      return 1;
    case "branch": {
      const paths = item.branches.map(({ children }) => measureDiagramSequence(children));
      return Math.max(
        1,
        paths.reduce((sum, width) => sum + width, 0),
      );
    }
    default:
      return measureDiagramSequence(item.children);
  }
}

export function measureDiagramSequence(items: WorkflowStructureTreeItem[]): number {
  return Math.max(1, ...items.map(measureDiagramItem));
}
