/** Makes something when it is first asked for, and then keeps it. */
export const once = <Made extends object>(make: () => Made) => {
  let made: Made | undefined;
  return () => (made ??= make());
};
