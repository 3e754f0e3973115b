/** The assistant's panel. */
export const AiAssistant = () => null;
