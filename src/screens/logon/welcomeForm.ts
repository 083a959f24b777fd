/** What a welcome form shows: itself, or one of the two ways to another login. */
export enum formEnum {
  main = 0,
  create = 1,
  exist = 2,
}
