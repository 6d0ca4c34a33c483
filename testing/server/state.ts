import type { Deployment } from "./endpoints/deployments.ts";
import type { DeviceSignIn } from "./endpoints/device-sign-in.ts";
import type { ModelAnswer, ModelQuestion } from "./models/answer.ts";
import type { Preparation } from "./projects/preparation.ts";

/** What one server knows. Every endpoint gets it. */
export interface ServerState {
  /** The account's key. */
  apiKey: string;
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
  /** Aborted when the server closes. */
  closing: AbortSignal;
  answerModel(question: ModelQuestion): ModelAnswer;
}
