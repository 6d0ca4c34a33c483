/** What the assistant is told when a request fails. The text of any other failure stays in the host. */
export class DeveloperAssistantHostBridgeError extends Error {
  override readonly name = "DeveloperAssistantHostBridgeError";
  /** Of the answer. */
  readonly status: number;
  readonly code: string;

  constructor(status: number, code: string, message: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

export function validationError(message: string): DeveloperAssistantHostBridgeError {
  return new DeveloperAssistantHostBridgeError(400, "HOST_CONFIGURATION_INVALID_REQUEST", message);
}

export function createSafeHostBridgeError(error: unknown): DeveloperAssistantHostBridgeError {
  if (error instanceof DeveloperAssistantHostBridgeError) return error;
  return new DeveloperAssistantHostBridgeError(
    500,
    "HOST_CONFIGURATION_OPERATION_FAILED",
    "The host configuration operation failed.",
  );
}
