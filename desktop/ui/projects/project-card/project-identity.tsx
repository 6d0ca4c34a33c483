import { TwoLines } from "../../kit/lists/index.ts";
import styles from "./project-identity.module.css";

/** Which project is meant, where several have one name. */
export function ProjectIdentity({ name, projectId }: { name: string; projectId: string }) {
  return (
    <TwoLines title={name}>
      <span className={styles.id} title={projectId}>
        {projectId}
      </span>
    </TwoLines>
  );
}
