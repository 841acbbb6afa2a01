/** The states of a web socket's connection. `CLOSED` also stands for one that could not be opened. */
const ReadyState = { CONNECTING: 0, OPEN: 1, CLOSING: 2, CLOSED: 3 } as const;

export default ReadyState;
