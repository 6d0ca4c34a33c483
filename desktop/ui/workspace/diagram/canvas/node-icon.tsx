import {
  Bot,
  ChevronRight,
  Code,
  Crosshair,
  GitBranch,
  KeyRound,
  Play,
  RotateCcw,
  SquareTerminal,
  Workflow,
  type LucideIcon,
} from "lucide-react";
import type { DiagramNodeKind } from "../graph/index.ts";

const ICONS: Record<DiagramNodeKind, LucideIcon> = {
  "workflow-input": Workflow,
  result: Workflow,
  "input-node": Play,
  "output-node": SquareTerminal,
  "llm-node": Bot,
  "classifier-node": Crosshair,
  "provider-node": KeyRound,
  "run-if-node": GitBranch,
  "loop-node": RotateCcw,
  branch: GitBranch,
  "branch-path": ChevronRight,
  node: Code,
};

/** Above a part of the details, the ends of the graph tell which end they are. */
const SECTION_ICONS: Partial<typeof ICONS> = {
  "workflow-input": Play,
  result: SquareTerminal,
  "branch-path": GitBranch,
};

/** Tells what kind of step a node is. */
export function DiagramNodeIcon({
  kind,
  isSection,
}: {
  kind: DiagramNodeKind;
  isSection?: boolean;
}) {
  const Icon = (isSection && SECTION_ICONS[kind]) || ICONS[kind];
  return <Icon aria-hidden />;
}
