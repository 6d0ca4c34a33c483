/** Of what begins here one after the other, only the newest counts. Each beginning is told whether it still does. */
export function createNewestCheck(): () => () => boolean {
  let newest = 0;
  return () => {
    const own = (newest += 1);
    return () => own === newest;
  };
}
