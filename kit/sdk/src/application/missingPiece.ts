/** For what only the client's other variants need. The desktop never asks for it. */
export const createMissingPieceError = (piece: string): Error => new Error(`This client doesn't include ${piece}`);
