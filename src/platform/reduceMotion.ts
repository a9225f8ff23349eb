import { useEffect, useState } from 'react';
import { AccessibilityInfo } from 'react-native';

/** Whether the user wants fewer animations. `true` until the phone has answered. */
export function useReduceMotion(): boolean {
  const [reduced, setReduced] = useState(true);

  useEffect(() => {
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', setReduced);
    let mounted = true;
    AccessibilityInfo.isReduceMotionEnabled().then(
      (answer) => mounted && setReduced(answer),
      () => undefined, // Without an answer, there are no animations.
    );
    return () => {
      mounted = false;
      subscription.remove();
    };
  }, []);

  return reduced;
}
