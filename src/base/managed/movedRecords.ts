let isMoving = false;

/**
 * Runs `move`, which points objects at the new place of their record, or at the copy that has replaced it. To the user it
 * is the same record, so what was entered for it goes along.
 */
export function movingAlong(move: () => void): void {
  const wasMoving = isMoving;
  isMoving = true;
  try {
    move();
  } finally {
    isMoving = wasMoving;
  }
}

export const isMovingAlong = (): boolean => isMoving;
