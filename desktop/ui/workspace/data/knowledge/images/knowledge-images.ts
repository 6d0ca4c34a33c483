import { apiClient } from "../../../../server/index.ts";
import type { ProjectDataSource } from "../../sources/index.ts";
import { readWorkflowFileIdFromMarkdownImageSrc } from "./image-addresses.ts";

/** The images of a project's documents. Each is read once, and let go together with the view. */
export class KnowledgeImages {
  readonly #source: Pick<ProjectDataSource, "source" | "projectId">;
  readonly #closing = new AbortController();
  /** By file; null where there is no such image. */
  readonly #addresses = new Map<string, Promise<string | null>>();

  constructor(source: Pick<ProjectDataSource, "source" | "projectId">) {
    this.#source = source;
  }

  /** Nothing for an image that is no file of the project: it is shown from its own address. */
  readonly resolve = async (src: string): Promise<string | null | undefined> => {
    const isLocal = this.#source.source === "local";
    const origin = isLocal ? location.origin : apiClient.baseUrl;
    const fileId = readWorkflowFileIdFromMarkdownImageSrc(src, origin);
    if (fileId === undefined) return undefined;
    let address = this.#addresses.get(fileId);
    if (!address) {
      address = this.#read(fileId).catch((error: unknown) => {
        if (!isLocal) console.warn("Unable to resolve knowledge image", error);
        // It may be there the next time.
        this.#addresses.delete(fileId);
        return null;
      });
      this.#addresses.set(fileId, address);
    }
    const found = await address;
    return this.#closing.signal.aborted ? null : found;
  };

  close(): void {
    this.#closing.abort();
    for (const address of this.#addresses.values()) {
      void address.then((found) => found?.startsWith("blob:") && URL.revokeObjectURL(found));
    }
    this.#addresses.clear();
  }

  async #read(fileId: string): Promise<string | null> {
    const { source, projectId } = this.#source;
    if (source === "server") {
      const { signal } = this.#closing;
      return URL.createObjectURL(await apiClient.getWorkflowFileBlob(fileId, { signal }));
    }
    const { dataUrl, metadata } = await window.orvantaDesktop.getLocalWorkflowFile(fileId);
    const { kind, storage, workflowId } = metadata;
    const isOwn = kind === "image" && storage === "local" && workflowId === projectId;
    return isOwn ? dataUrl : null;
  }
}
