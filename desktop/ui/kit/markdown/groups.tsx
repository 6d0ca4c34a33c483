import { memo, type ComponentType } from "react";
import { group } from "./blocks.ts";
import styles from "./markdown.module.css";

export interface GroupProps<Piece> {
  pieces: Piece[];
}

interface GroupsProps<Piece> {
  /** Those that stay the same list are not drawn again. */
  groups: Piece[][];
  Group: ComponentType<GroupProps<Piece>>;
}

const SECTION_SIZE = 24;

/**
 * The groups of a text. Those of a long one are in groups themselves, as React and the browser look at each that
 * stands beside others whenever the text grows. The first ones never are: what is drawn stays where it is.
 */
export function Groups<Piece>({ groups, Group }: GroupsProps<Piece>) {
  const sections = group(groups.slice(SECTION_SIZE), SECTION_SIZE);
  return (
    <>
      {groups.slice(0, SECTION_SIZE).map((pieces, place) => (
        <Group key={place} pieces={pieces} />
      ))}
      {sections.map((members, place) => (
        <Section key={place} groups={members} Group={Group as ComponentType<GroupProps<unknown>>} />
      ))}
    </>
  );
}

const Section = memo(
  function Section({ groups, Group }: GroupsProps<unknown>) {
    return (
      <div className={styles.section}>
        {groups.map((pieces, place) => (
          <Group key={place} pieces={pieces} />
        ))}
      </div>
    );
  },
  ({ groups: known }, { groups }) =>
    known.length === groups.length && known.every((pieces, place) => pieces === groups[place]),
);
