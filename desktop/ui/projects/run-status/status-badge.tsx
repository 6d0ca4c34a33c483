import { Badge, Ring, StatusDot } from "../../kit/states/index.ts";
import { formatRunStatusLabel } from "../../model/runs/index.ts";
import { getStatusBadgeTone, getStatusTone } from "./tones.ts";

/** The state in words. */
export function StatusBadge({ status }: { status: string }) {
  return (
    <Badge variant={getStatusBadgeTone(status)}>
      {status === "running" && <Ring />}
      {formatRunStatusLabel(status)}
    </Badge>
  );
}

/** The state in front of an entry: a ring while it works, else a dot. */
export function StatusMark({ status }: { status: string }) {
  const title = formatRunStatusLabel(status);
  if (status === "running") {
    return (
      <span data-tone="running" title={title}>
        <Ring />
      </span>
    );
  }
  return <StatusDot tone={getStatusTone(status)} title={title} />;
}
