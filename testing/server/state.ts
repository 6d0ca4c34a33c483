import type { ChildProcess } from "node:child_process";
import type { AccountProfile } from "./accounts.ts";
import type { Deployment } from "./endpoints/deployments.ts";
import type { DeviceSignIn } from "./endpoints/device-sign-in.ts";
import type { ModelAnswer, ModelQuestion } from "./models/answer.ts";
import type { Preparation } from "./projects/preparation.ts";
import type { RunRecord } from "./projects/remote-run.ts";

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
  /** By project id, the newest first. */
  runs: Map<string, RunRecord[]>;
  /** Of the runs that go on, by run id. */
  runProcesses: Map<string, ChildProcess>;
  /** Aborted when the server closes. */
  closing: AbortSignal;
  answerModel(question: ModelQuestion): ModelAnswer;
}
