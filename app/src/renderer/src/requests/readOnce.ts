type Call<Answer> = PromiseLike<Answer> & { reset: () => void };

/** For changes that are answered with a password: the store would keep it as long as the view is there. */
export const readOnce = async <Answer>(call: Call<Answer>) => {
  const answer = await call;
  call.reset();
  return answer;
};
