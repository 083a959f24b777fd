/**
 * Browsers differ in what they have, and in what they grant: over plain http, in a private window, by the user's
 * setting. So only this folder asks them for anything, and to the app a missing thing is one that the user has declined.
 */

const PATIENCE_MS = 10_000;

/** Undefined when the browser refuses, or does not know what is asked for. */
export async function ifGranted<Answer>(ask: () => Answer | Promise<Answer>): Promise<Answer | undefined> {
  try {
    return await ask();
  } catch {
    return undefined;
  }
}

/** For what may never answer, as some storage. It then rejects, and at once from there on until an answer comes after all. */
export function createPatience() {
  const silence = new Error("The browser does not answer");
  let silent = false;

  return async <Answer>(ask: () => Promise<Answer>): Promise<Answer> => {
    if (silent) throw silence;
    const answer = ask();
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        silent = true;
        reject(silence);
      }, PATIENCE_MS);
      const answered = () => {
        clearTimeout(timer);
        silent = false;
      };
      answer.finally(answered).then(resolve, reject);
    });
  };
}
