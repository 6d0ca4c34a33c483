export interface Room {
  story: string;
  /** Where one can go from here: the name of a way, and the room that it leads to. */
  ways: Record<string, string>;
}

export const ROOMS: Record<string, Room> = {
  beach: {
    story: "You wake up on a beach. The map in your pocket shows a cross, a cave and a lighthouse.",
    ways: { cave: "cave", lighthouse: "lighthouse" },
  },
  cave: {
    story: "It is dark. Something breathes, slowly. Beside it stands a chest.",
    ways: { open: "treasure", leave: "beach-at-night" },
  },
  lighthouse: {
    story: "The keeper has been waiting for someone to play chess with. Hours later it is night.",
    ways: { sleep: "beach-at-night", cave: "cave" },
  },
  treasure: {
    story: "The chest is full of gold, and the dragon only wanted somebody to talk to. The end.",
    ways: {},
  },
  "beach-at-night": {
    story: "You count the stars and forget about the gold. There are worse endings. The end.",
    ways: {},
  },
};
