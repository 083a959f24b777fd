/** The name by which the view knows an object or an indicator. */
export const generateUuid = (): string =>
  "xxxx-xxxx-xxx-xxxx".replace(/x/g, () => Math.floor(Math.random() * 16).toString(16));
