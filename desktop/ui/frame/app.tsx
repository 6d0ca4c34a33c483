import { ConnectionStatus } from "../connection/connection-status.tsx";
import styles from "./app.module.css";

/** The frame around every screen. */
export function App() {
  return (
    <div className={styles["frame"]}>
      <main className={styles["content"]}>
        <img className={styles["mark"]} src="/orvanta-icon.svg" alt="" />
        <h1 className={styles["name"]}>Orvanta</h1>
      </main>
      <ConnectionStatus />
    </div>
  );
}
