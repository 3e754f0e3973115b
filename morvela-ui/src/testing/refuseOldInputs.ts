// The control kit only warns about inputs that its next version drops; in a test such a warning is a failure.
const { error } = console;

console.error = (...texts: unknown[]) => {
  if (String(texts[0]).includes('[antd:')) throw new Error(String(texts[0]));
  error(...texts);
};
