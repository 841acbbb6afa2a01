export interface Request {
  path: string;
  status: number;
}

/** What a page has fetched so far, in order. */
export function requestsOf(view: Window): Request[] {
  const entries = view.performance.getEntriesByType("resource") as PerformanceResourceTiming[];
  return entries.map(({ name, responseStatus }) => ({ path: new URL(name).pathname, status: responseStatus }));
}
