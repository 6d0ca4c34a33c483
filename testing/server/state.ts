import type { ModelAnswer, ModelQuestion } from "./models/answer.ts";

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
  answerModel(question: ModelQuestion): ModelAnswer;
}
