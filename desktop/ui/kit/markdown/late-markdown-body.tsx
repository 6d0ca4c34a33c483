import { lazy, Suspense } from "react";
import styles from "./markdown.module.css";

interface MarkdownBodyProps {
  content: string;
}

/** As it was written. */
function PlainBody({ content }: MarkdownBodyProps) {
  return <div className={styles.plain}>{content}</div>;
}

const FormattedBody = lazy(() =>
  // The application may have been updated since this page began: its files are gone then.
  import("./markdown-body.tsx").catch(() => ({ default: PlainBody })),
);

/** Shows Markdown that nobody has checked. */
export function MarkdownBody(props: MarkdownBodyProps) {
  return (
    <Suspense fallback={<PlainBody {...props} />}>
      <FormattedBody {...props} />
    </Suspense>
  );
}
