import { ChevronDown, ChevronRight } from "lucide-react";
import { useState, type ReactNode } from "react";
import styles from "./collapsible-section.module.css";

interface CollapsibleSectionProps {
  title: string;
  /** At the end of the row: what the body holds. */
  meta: string;
  defaultOpen?: boolean;
  /** Made only while the section is open. */
  children(): ReactNode;
}

/** A part that the user opens and closes. It stays as it is while the run goes on. */
export function CollapsibleSection(props: CollapsibleSectionProps) {
  const { title, meta, defaultOpen = false, children } = props;
  const [isOpen, setIsOpen] = useState(defaultOpen);
  return (
    <div>
      <button
        type="button"
        className={styles.toggle}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        {isOpen ? <ChevronDown /> : <ChevronRight />}
        {title}
        <small>{meta}</small>
      </button>
      {isOpen && children()}
    </div>
  );
}
