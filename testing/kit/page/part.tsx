/*
 * Draws a titled section; the optional class name goes to the section element itself.
 */
import type { ReactNode } from "react";

interface PartProps {
  title: string;
  className?: string;
  children: ReactNode;
}

export function Part({ title, className, children }: PartProps) {
  return (
    <section className={className}>
      <h2>{title}</h2>
      {children}
    </section>
  );
}
