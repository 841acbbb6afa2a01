/** The key of the unnamed model in every map of models or contexts. */
export const DEFAULT_MODEL = "undefined";

export function toModelKey(modelName: string | undefined): string {
  return modelName || DEFAULT_MODEL;
}

export function toModelName(key: string): string | undefined {
  return key === DEFAULT_MODEL ? undefined : key;
}
