/**
 * Lists the teas with their recipes; a new tea needs both an enum value and a RECIPES entry.
 */
export enum Tea {
  Green = "green",
  Black = "black",
  Mint = "mint",
}

export const RECIPES = {
  [Tea.Green]: { celsius: 75, seconds: 4, takesMilk: false },
  [Tea.Black]: { celsius: 95, seconds: 6, takesMilk: true },
  [Tea.Mint]: { celsius: 100, seconds: 8, takesMilk: false },
};

export interface Cup {
  tea: Tea;
  seconds: number;
  milk: boolean;
}
