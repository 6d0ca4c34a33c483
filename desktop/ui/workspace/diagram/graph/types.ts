import type { DiagramStatus } from "../../../model/diagnostics/index.ts";
import type { RunNodeReport, RunReport } from "../../../model/runs/index.ts";
import type { DiagramStaticDetail } from "../details/index.ts";
import type { DiagramNodeInfo } from "../texts/index.ts";

export type DiagramNodeKind =
  | "workflow-input"
  | "result"
  | "provider-node"
  | "input-node"
  | "output-node"
  | "llm-node"
  | "classifier-node"
  | "run-if-node"
  | "loop-node"
  | "node"
  /** The decision of a plain if statement. */
  | "branch"
  /** One path out of a decision. */
  | "branch-path";

export type DiagramUserInput = NonNullable<RunReport["pendingUserInput"]>;

/** What a run has made of a node. Without a status, the run has not come there. */
export interface DiagramNodeRun {
  status?: DiagramStatus;
  durationMs?: number;
  /** Why the node failed, in the user's language. */
  error?: string;
  runtimeNode?: RunNodeReport;
  /** The question that the node waits with. */
  pendingUserInput?: DiagramUserInput;
}

export interface DiagramNode extends DiagramNodeRun {
  id: string;
  kind: DiagramNodeKind;
  label: string;
  detail?: string;
  info?: DiagramNodeInfo[];
  /** The loops and paths that it lies within, the outermost first. */
  surroundings?: string;
  standardName?: string;
  /** Tells the call that it is drawn for also after an edit. */
  callKey?: string;
  staticDetails?: DiagramStaticDetail[];
  x: number;
  y: number;
}

export interface DiagramEdge {
  id: string;
  from: string;
  to: string;
  /** Where its line goes, as an SVG path. */
  route: string;
  status?: DiagramStatus;
}

/** The box behind the body of a loop. */
export interface DiagramLoopGroup {
  /** The id of the loop's node. */
  id: string;
  source: "run-for" | "run-while";
  label: string;
  /** How many rounds the loop has gone. */
  detail?: string;
  status?: DiagramStatus;
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface DiagramGraph {
  nodes: DiagramNode[];
  edges: DiagramEdge[];
  /** A loop inside another comes first. */
  loops: DiagramLoopGroup[];
  width: number;
  height: number;
}
