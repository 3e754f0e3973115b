/** Where the assistant's panel will open. */
export const AiAssistant = () => null;
