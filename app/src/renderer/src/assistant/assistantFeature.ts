import type { Feature } from '../Feature.ts';
import { answerFrames } from './answerFrames.ts';
import { assistantReducer } from './assistantSlice.ts';

export const assistantFeature = {
  frames: answerFrames,
  slices: { assistant: assistantReducer },
} satisfies Feature;
