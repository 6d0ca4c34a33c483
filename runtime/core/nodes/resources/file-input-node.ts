/*
 * Turns the run input into resolved files in three steps: parse it into references, check their
 * number and types, then resolve them through the file store in the context. The checks come
 * before any file is resolved, so one refused file stops the whole input. Failures are thrown as
 * input validation errors or come from the calls themselves, and the inherited `run` records them
 * before passing them on.
 */
import { WorkflowError } from "../../../base/errors/index.ts";
import { lateModules } from "../../../base/late-modules/index.ts";
import type { WorkflowFileReference, WorkflowResolvedFile } from "../../../stores/files/types.ts";
import type { WorkflowContext } from "../../run/context.ts";
import { BaseNode } from "../index.ts";

export interface FileInputNodeOptions {
  name?: string;
  /** Types of files that may come in: "image/*", ".pdf", "application/json"; any when empty. */
  accept?: string[];
  /** Default true. */
  multiple?: boolean;
  historyLimit?: number;
  metadata?: Record<string, unknown>;
}

/** Checks the files that were handed to the run and makes them readable. */
export class FileInputNode extends BaseNode<unknown, WorkflowResolvedFile[]> {
  readonly #accept: string[];
  readonly #multiple: boolean;

  constructor(options: FileInputNodeOptions = {}) {
    super({ ...options, name: options.name ?? "file-input", standardName: "file-input" });
    this.#accept = options.accept ?? [];
    this.#multiple = options.multiple ?? true;
  }

  async execute(input: unknown, context: WorkflowContext): Promise<WorkflowResolvedFile[]> {
    const { files } = context;
    // Checked before the input is parsed, so the node needs a store even when no files come in.
    if (!files) {
      throw createInputError(
        "Workflow file input is used, but no workflow file store was configured.",
      );
    }
    const references = lateModules.files().parseWorkflowFileReferences(input);
    this.#checkReferences(references);
    // Resolves the files side by side but returns them in the order of the references; one failure
    // rejects the whole result.
    return Promise.all(references.map((reference) => files.resolveFile(reference)));
  }

  #checkReferences(references: WorkflowFileReference[]): void {
    // Sets an upper bound only: an empty list passes here.
    if (!this.#multiple && references.length > 1) {
      throw createInputError(`File input node "${this.name}" accepts only one file.`, {
        count: references.length,
      });
    }
    // An empty list means no restriction. Without this return, `some` would find no match and
    // refuse each file.
    if (this.#accept.length === 0) return;
    const { guessMimeType } = lateModules.files();
    // Looks for the first reference that no pattern takes, either by its declared type or by the
    // type guessed from its name.
    const refused = references.find((reference) => {
      // Where Excel is installed, Windows takes a CSV for one of its tables.
      const byName = { ...reference, mimeType: guessMimeType(reference.name) };
      return !this.#accept.some(
        (pattern) =>
          matchesAcceptPattern(reference, pattern) || matchesAcceptPattern(byName, pattern),
      );
    });
    if (!refused) return;
    // The error names the declared type, not the guessed one.
    const { id: fileId, name, mimeType } = refused;
    throw createInputError(
      `Workflow file "${name}" type "${mimeType}" is not accepted by "${this.name}".`,
      { fileId, mimeType, accept: this.#accept },
    );
  }
}

export function createFileInputNode(options?: FileInputNodeOptions): FileInputNode {
  return new FileInputNode(options);
}

/** Letter case doesn't matter, neither in the pattern nor in the file's name and type. */
export function matchesAcceptPattern(
  reference: Pick<WorkflowFileReference, "name" | "mimeType">,
  pattern: string,
): boolean {
  const accepted = pattern.trim().toLowerCase();
  const mimeType = reference.mimeType.toLowerCase();
  // A blank pattern matches nothing; without this line it would equal the type of a file whose
  // type is empty.
  if (accepted === "") return false;
  if (accepted === "*/*") return true;
  if (accepted.endsWith("/*")) return mimeType.startsWith(accepted.slice(0, -1));
  // Compares the end of the name and ignores the type, so ".gz" also takes "logs.tar.gz".
  if (accepted.startsWith(".")) return reference.name.toLowerCase().endsWith(accepted);
  return mimeType === accepted;
}

function createInputError(message: string, metadata?: Record<string, unknown>): WorkflowError {
  return new WorkflowError({ type: "input_validation", message, metadata });
}
