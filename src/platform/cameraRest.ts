const REST_MS = 100;

/** Reports once when the camera has stood still for 100 ms, and whether the user took part in the move. */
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
