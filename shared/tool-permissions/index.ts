/** What a user allows a tool. Where nothing is said, the tool's declaration counts. */
export interface ToolPermissionPolicy {
  enabled?: boolean;
  autoApprove?: boolean;
}

/** As much of a record as a policy can say. */
export function readToolPermissionPolicy({
  enabled,
  autoApprove,
}: {
  enabled?: unknown;
  autoApprove?: unknown;
}): ToolPermissionPolicy {
  return {
    ...(typeof enabled === "boolean" && { enabled }),
    ...(typeof autoApprove === "boolean" && { autoApprove }),
  };
}
