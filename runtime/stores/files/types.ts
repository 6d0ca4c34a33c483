/**
 * Describes a file on its way through a store: the input for creating it, the plain reference that
 * stands for it, and the resolved form that adds readers to the same fields. Only the input and
 * the readers deal with contents; a reference can be kept as JSON.
 */
export type WorkflowFileKind = "image" | "file";
export type WorkflowFileStorage = "local" | "server" | "path" | "url";

/** A file that is handed to a run or made by it. */
export interface WorkflowFileReference {
  id: string;
  name: string;
  mimeType: string;
  size: number;
  kind: WorkflowFileKind;
  storage: WorkflowFileStorage;
  workflowId?: string;
  conversationId?: string;
  createdAt: string;
  url?: string;
  path?: string;
}

export interface WorkflowLLMImagePart {
  type: "image";
  image: string;
  mediaType: string;
}

export interface WorkflowResolvedFile extends WorkflowFileReference {
  readBuffer(): Promise<Buffer>;
  readBase64(): Promise<string>;
  readDataUrl(): Promise<string>;
  /** Only for images. */
  toLLMImagePart(): Promise<WorkflowLLMImagePart>;
  toJSON(): WorkflowFileReference;
}

export interface WorkflowFileCreateInput {
  buffer: Uint8Array | string | ArrayBuffer | ArrayBufferView;
  name: string;
  mimeType?: string;
  kind?: WorkflowFileKind;
  conversationId?: string;
}

export interface WorkflowFileStore {
  resolveFile(reference: unknown): Promise<WorkflowResolvedFile>;
  /**
   * Optional, since a store may only resolve files. Callers must check that it is there, unless
   * the type is Required as in RemoteWorkflowFileStore.
   */
  createFile?(input: WorkflowFileCreateInput): Promise<WorkflowFileReference>;
}
