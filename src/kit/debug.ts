/**
 * Creates a switch that reads without an argument and sets with one. It survives a reload where the page may store it.
 */
function persistentFlag(key: string): (value?: boolean) => boolean {
  let unstored = false;
  return (value) => {
    unstored = value ?? unstored;
    try {
      if (value) localStorage.setItem(key, "true");
      else if (value === false) localStorage.removeItem(key);
      return localStorage.getItem(key) === "true";
    } catch {
      return unstored;
    }
  };
}

/** Whether debug sources are wanted. */
export const debug = persistentFlag("qel-ui-debug");

/** Whether requests to data services ask for statistics. */
export const statistics = persistentFlag("qel-ui-statistics");
