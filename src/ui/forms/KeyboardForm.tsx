import {
  type ComponentRef,
  createContext,
  type ReactElement,
  type ReactNode,
  type RefObject,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
} from 'react';
import {
  Keyboard,
  KeyboardAvoidingView,
  PixelRatio,
  type RefreshControlProps,
  ScrollView,
  type ScrollViewProps,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { FORM_MAX_WIDTH, IS_IPAD } from '../theme/screenLayout';
import { useKeyboardAvoidance } from './useKeyboardAvoidance';

/** Asks a form to show the anchor `target`. A new scroll needs a new `requestId`. */
export interface FormScrollRequest {
  target: string;
  requestId: number;
}

/** Brings a view near the top of the visible area, if that is still wanted once the view is measured. */
type Reveal = (view: ComponentRef<typeof View>, isWanted: () => boolean) => void;

const RevealInForm = createContext<Reveal | null>(null);
/** The same for an input that gains the focus. If the keyboard does not cover the input, nothing moves. */
export const RevealInputInForm = createContext<Reveal | null>(null);

interface ScrollRequests {
  current: FormScrollRequest | undefined;
  handledId: RefObject<number | null>;
}

const FormScrollRequests = createContext<ScrollRequests | null>(null);

interface KeyboardFormProps
  extends Pick<
    ScrollViewProps,
    'showsVerticalScrollIndicator' | 'keyboardShouldPersistTaps' | 'contentContainerStyle'
  > {
  children?: ReactNode;
  /** Above the scroll area. */
  fixedHeader?: ReactNode;
  /** Drawn over the scroll area, such as a fixed footer. */
  overlay?: ReactNode;
  style?: StyleProp<ViewStyle>;
  refreshControl?: ReactElement<RefreshControlProps>;
  /** A new value sends the form back to its top. */
  scrollContentKey?: string | number;
  scrollRequest?: FormScrollRequest;
}

/** A scrolling form column that keeps the focused field in view. */
export function KeyboardForm({
  children,
  fixedHeader,
  overlay,
  style,
  contentContainerStyle,
  showsVerticalScrollIndicator = false,
  keyboardShouldPersistTaps = 'handled',
  scrollContentKey,
  scrollRequest,
  refreshControl,
}: KeyboardFormProps) {
  const frame = useRef<ComponentRef<typeof View>>(null);
  const scrollArea = useRef<ComponentRef<typeof ScrollView>>(null);
  const handledId = useRef<number | null>(null);
  const avoidsKeyboard = useKeyboardAvoidance();

  useEffect(() => {
    if (scrollContentKey !== undefined) scrollArea.current?.scrollTo({ y: 0, animated: false });
  }, [scrollContentKey]);

  const reveal = useCallback<Reveal>((view, isWanted) => {
    const area = scrollArea.current;
    const content = area?.getInnerViewRef();
    if (!area || !content) return;
    view.measureLayout(content, (_left, top) => {
      if (scrollArea.current === area && isWanted()) area.scrollTo({ y: Math.max(0, top - spaceAbove()) });
    });
  }, []);

  const revealInput = useCallback<Reveal>(
    (input, isWanted) => {
      frame.current?.measureInWindow((_frameLeft, frameTop, _frameWidth, frameHeight) => {
        input.measureInWindow((_left, top, _width, height) => {
          const isSeen = top >= frameTop && top + height <= frameTop + frameHeight * SHARE_ABOVE_KEYBOARD;
          if (!isSeen) reveal(input, isWanted);
        });
      });
    },
    [reveal],
  );

  const requests = useMemo(() => ({ current: scrollRequest, handledId }), [scrollRequest]);

  return (
    <KeyboardAvoidingView enabled={avoidsKeyboard} style={[styles.fill, style]}>
      {fixedHeader}
      <View ref={frame} collapsable={false} style={styles.fill}>
        <ScrollView
          ref={scrollArea}
          style={styles.fill}
          contentContainerStyle={[styles.content, contentContainerStyle]}
          // in browsers `keyboardDismissMode` would also end typing when the form scrolls by itself
          onScrollBeginDrag={Keyboard.dismiss}
          keyboardShouldPersistTaps={keyboardShouldPersistTaps}
          showsVerticalScrollIndicator={showsVerticalScrollIndicator}
          refreshControl={refreshControl}
        >
          <RevealInForm value={reveal}>
            <RevealInputInForm value={revealInput}>
              <FormScrollRequests value={requests}>{children}</FormScrollRequests>
            </RevealInputInForm>
          </RevealInForm>
        </ScrollView>
        {overlay}
      </View>
    </KeyboardAvoidingView>
  );
}

interface KeyboardFormAnchorProps {
  id: string;
  children?: ReactNode;
  enabled?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A place that a `FormScrollRequest` can bring into view. */
export function KeyboardFormAnchor({ id, children, enabled = true, style }: KeyboardFormAnchorProps) {
  const place = useRef<ComponentRef<typeof View>>(null);
  const reveal = useContext(RevealInForm);
  const requests = useContext(FormScrollRequests);

  useEffect(() => {
    const request = requests?.current;
    if (!enabled || !reveal || !place.current || request?.target !== id) return;
    const { handledId } = requests as ScrollRequests;
    if (handledId.current === request.requestId) return;

    let current = true;
    reveal(place.current, () => {
      if (!current || handledId.current === request.requestId) return false; // another anchor has handled the request
      handledId.current = request.requestId;
      return true;
    });
    return () => {
      current = false;
    };
  }, [enabled, id, requests, reveal]);

  if (!enabled) return children;
  return (
    <View ref={place} collapsable={false} style={style}>
      {children}
    </View>
  );
}

/** Large text has its label above the field. This space keeps the label in view. */
const spaceAbove = () => 28 + 40 * (PixelRatio.getFontScale() - 1);

const SHARE_ABOVE_KEYBOARD = 0.5;

const styles = StyleSheet.create({
  fill: { flex: 1 },
  content: {
    flexGrow: 1,
    width: '100%',
    maxWidth: IS_IPAD ? undefined : FORM_MAX_WIDTH,
    alignSelf: 'center',
    paddingBottom: 96,
  },
});
