import { memo, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { AppIcon } from '@/ui/controls/AppIcon';
import { Button } from '@/ui/controls/Button';
import { useBrokenPicture } from '@/ui/images/useBrokenPicture';
import { ImageViewerModal } from '@/ui/photos/ImageViewerModal';
import { Picture } from '@/ui/photos/Picture';
import { PHOTO_GRID_STYLES } from '@/ui/photos/photoSlots';
import { ACCOUNT_TYPOGRAPHY, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import type { DriverDossierGroupId } from '../fields/dossierGroups';
import { driverDossierGuidanceContent, driverDossierSampleKeys } from '../fields/dossierGuides';
import type { DossierField, DriverVehicleCategory } from '../fields/dossierRecords';
import { driverOnboardingImageSource } from './onboardingImageSource';
import { bundledDriverDossierSamples, countOfSamples, type DossierSampleImage } from './sampleImages';
import { useDriverDocumentSamples } from './useDriverDocumentSamples';

interface Props {
  groupId: DriverDossierGroupId;
  category: DriverVehicleCategory;
  /** The fields of the form. Their documents decide which samples are shown. */
  fields?: readonly DossierField[];
  showInstructions?: boolean;
  /** Replaces the group's instructions. */
  instructionText?: string;
  /** Shows the samples of these documents that come with the app, and asks the server for none. */
  bundledDocumentKeys?: readonly string[];
  /** Form fields follow below, separated by a line. */
  beforeFields?: boolean;
}

/** How to photograph the documents of a form: a short text, and samples that open large. */
export function DriverDossierGuidance({
  groupId,
  category,
  fields = [],
  showInstructions = true,
  instructionText,
  bundledDocumentKeys,
  beforeFields = false,
}: Props) {
  const account = useAuthStore(signedInAccount);
  const { title, text, samplesLabel } = driverDossierGuidanceContent(groupId);
  const documentKeys =
    bundledDocumentKeys ?? (groupId === 'bank' ? ['bankAccountQr'] : driverDossierSampleKeys(fields));

  return (
    <View style={[styles.guidance, beforeFields && styles.beforeFields]}>
      {showInstructions && (
        <View>
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
          <Text style={styles.text}>{instructionText ?? text}</Text>
        </View>
      )}
      {documentKeys.length > 0 && (
        <Samples
          key={`${account}:${category}:${groupId}`} // another account or topic resets the open sample and a failure
          title={samplesLabel}
          category={category}
          documentKeys={documentKeys.join()}
          onlyBundled={bundledDocumentKeys !== undefined}
          alwaysWhole={groupId === 'insurance'}
        />
      )}
    </View>
  );
}

interface SamplesProps {
  title: string;
  category: DriverVehicleCategory;
  /** Joined by commas. An array would be a new one after each typed letter, and all photos would be rendered again. */
  documentKeys: string;
  onlyBundled: boolean;
  /** Never crop the samples, because an insurance has its dates at the edges. */
  alwaysWhole: boolean;
}

const Samples = memo(function Samples({ title, category, documentKeys, onlyBundled, alwaysWhole }: SamplesProps) {
  const { samples, awaited, status, retry } = useSamples(category, documentKeys.split(','), onlyBundled);
  const [openId, setOpenId] = useState<string | null>(null);
  const open = samples.find(({ id }) => id === openId);

  return (
    <View style={styles.samples}>
      <Text style={styles.samplesTitle}>{title}</Text>
      {samples.length + awaited > 0 ? (
        <View style={PHOTO_GRID_STYLES.grid}>
          {samples.map((sample) => (
            <SampleTile
              key={sample.id}
              sample={sample}
              alwaysWhole={alwaysWhole}
              onPress={() => setOpenId(sample.id)}
            />
          ))}
          {Array.from({ length: awaited }, (_, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike.
            <AwaitedTile key={index} spins={samples.length + index === 0} />
          ))}
        </View>
      ) : (
        <NoSamples status={status} retry={retry} />
      )}
      <ImageViewerModal
        visible={open !== undefined}
        uri={open?.id}
        imageSource={open?.source}
        title={title}
        onClose={() => setOpenId(null)}
      />
    </View>
  );
});

type Sample = Pick<DossierSampleImage, 'id' | 'label' | 'source'>;

/** The samples that come with the app, then those of the server for all other documents. */
function useSamples(category: DriverVehicleCategory, documentKeys: readonly string[], onlyBundled: boolean) {
  const token = useAuthStore((state) => state.token);
  const bundled = bundledDriverDossierSamples(category, documentKeys);
  const otherKeys = documentKeys.filter((key) => !bundled.some(({ documentKey }) => documentKey === key));
  const needsServer = !onlyBundled && otherKeys.length > 0;
  const { data, status, retry } = useDriverDocumentSamples(category, needsServer);

  const remote = data
    .filter(({ documentKey }) => otherKeys.includes(documentKey))
    .flatMap(({ images }) => images)
    .map(({ id, label }): Sample => {
      const path = `/drivers/me/onboarding/document-samples/${category}/${encodeURIComponent(id)}`;
      return { id, label, source: driverOnboardingImageSource(path, token) };
    });
  return {
    samples: [...bundled, ...remote] as Sample[],
    /** How many samples are still loading. */
    awaited: status === 'loading' ? countOfSamples(otherKeys) : 0,
    status,
    retry,
  };
}

function NoSamples({ status, retry }: { status: 'loading' | 'ready' | 'error'; retry: () => void }) {
  if (status === 'loading') return <ActivityIndicator accessibilityLabel="Đang tải ảnh mẫu" style={styles.loading} />;
  if (status === 'error') return <Button variant="text" title="Thử tải lại ảnh mẫu" onPress={retry} />;
  return <Text style={styles.text}>Chưa có ảnh mẫu.</Text>;
}

/** The placeholder of a loading sample, so that the content below does not move. */
const AwaitedTile = ({ spins }: { spins: boolean }) => (
  <View style={[PHOTO_GRID_STYLES.cell, PHOTO_GRID_STYLES.tile, styles.centred]}>
    {spins && <ActivityIndicator accessibilityLabel="Đang tải ảnh mẫu" />}
  </View>
);

interface SampleTileProps {
  sample: Sample;
  alwaysWhole: boolean;
  onPress: () => void;
}

function SampleTile({ sample: { label, source }, alwaysWhole, onPress }: SampleTileProps) {
  const [isWide, setIsWide] = useState(false);
  const { isBroken, onError } = useBrokenPicture(label);

  return (
    <Pressable
      role="button"
      aria-label={`Phóng to mẫu ${label}`}
      onPress={onPress}
      style={({ pressed }) => [PHOTO_GRID_STYLES.cell, pressed && PRESSED]}
    >
      <View style={[PHOTO_GRID_STYLES.tile, isBroken && styles.centred]}>
        {isBroken ? (
          <AppIcon name="image-outline" size={26} color={APP_UI.muted} />
        ) : (
          <Picture
            source={source}
            style={PHOTO_GRID_STYLES.image}
            cropped={isWide && !alwaysWhole}
            onLoad={({ width, height }) => setIsWide(width > height)}
            onError={onError}
          />
        )}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  guidance: { gap: 16 },
  beforeFields: { paddingBottom: 20, borderBottomWidth: 1, borderBottomColor: APP_UI.border },
  title: { ...ACCOUNT_TYPOGRAPHY.title, color: APP_UI.ink },
  text: { ...ACCOUNT_TYPOGRAPHY.body, color: APP_UI.muted },
  samples: { gap: 8 },
  samplesTitle: { ...ACCOUNT_TYPOGRAPHY.label, color: APP_UI.ink },
  loading: { alignSelf: 'flex-start', marginVertical: 12 },
  centred: { alignItems: 'center', justifyContent: 'center' },
});
