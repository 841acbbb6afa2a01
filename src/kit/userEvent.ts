/** Returns whether the running code answers what the user has just done, as opposed to a timer or the network. */
export const isAnsweringUser = (): boolean => window.event instanceof UIEvent;
