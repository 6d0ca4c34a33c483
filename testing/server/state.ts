import type { ChildProcess } from "node:child_process";
import type { AccountProfile } from "./accounts.ts";
import type { Deployment } from "./endpoints/deployments.ts";
import type { DeviceSignIn } from "./endpoints/device-sign-in.ts";
import type { Invitation } from "./endpoints/invitations.ts";
import type { Faults } from "./faults.ts";
import type { ModelAnswer, ModelQuestion } from "./models/answer.ts";
import type { LocalDesktopStore } from "../../desktop/host/store/index.ts";
import type { ServerBoards } from "./projects/boards.ts";
import type { Preparation } from "./projects/preparation.ts";
import type { BeforeServerStep } from "./projects/server-steps.ts";
import type { RunRecord } from "./projects/remote-run.ts";
import type { ServerSchedules } from "./projects/schedules.ts";

/** What one server knows. Every endpoint gets it. */
export interface ServerState {
  /** The key of the server's owner, which also signs all others. */
  apiKey: string;
  /** With it, every e-mail address signs in. */
  password: string;
  keyLifetimeMs: number;
  revokedKeys: Set<string>;
  /** What people have changed of themselves, by user id. */
  profiles: Map<string, Partial<AccountProfile>>;
  /** In which order people's AI configurations pay for their runs, by user id. */
  providerOrders: Map<string, string[]>;
  /** Avatars and the pictures of projects, by name. */
  images: Map<string, Blob>;
  /** Where files and values are kept. */
  dataDir: string;
  /** How long a model credential is good for. */
  credentialLifetimeMs: number;
  /** The tokens that the relay accepts. */
  credentialTokens: Map<string, { credentialId: string; expiresAt: number }>;
  /** Sign-ins of terminals that nobody has taken up yet. */
  deviceSignIns: DeviceSignIn[];
  /** By job id, the newest last. */
  preparations: Map<string, Preparation>;
  deployments: Map<string, Deployment>;
  /** By the token of their link. */
  invitations: Map<string, Invitation>;
  /** Of single endpoints. */
  faults: Faults;
  /** Holds back the work on packages, or lets it fail. */
  beforeStep: BeforeServerStep;
  /** By project id, the newest first. */
  runs: Map<string, RunRecord[]>;
  /** Of the runs that go on, by run id. */
  runProcesses: Map<string, ChildProcess>;
  /** How long the address of a board's page is good for. */
  previewLifetimeMs: number;
  /** These begin with the first who asks for them, and end with the server. */
  records?: LocalDesktopStore;
  boards?: Promise<ServerBoards>;
  schedules?: Promise<ServerSchedules>;
  /** Aborted when the server closes. */
  closing: AbortSignal;
  answerModel(question: ModelQuestion): ModelAnswer;
}
