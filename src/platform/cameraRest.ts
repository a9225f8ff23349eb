const REST_MS = 100;

/** Reports a camera that has stood still for 100 ms, once, and whether the user had a hand in the move. */
export function createCameraRest<View>(report: (view: View, byUser: boolean) => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let movedByUser = false;

  return {
    moving(byUser: boolean) {
      clearTimeout(timer);
      movedByUser ||= byUser;
    },
    standing(view: View) {
      clearTimeout(timer);
      timer = setTimeout(() => {
        const byUser = movedByUser;
        movedByUser = false;
        report(view, byUser);
      }, REST_MS);
    },
    cancel() {
      clearTimeout(timer);
    },
  };
}
