// prettier-ignore
export const controls: string[] = [
];

// prettier-ignore
export const elements: string[] = [
];
