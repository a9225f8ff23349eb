/*
 * Puts four uses of DriverDossierGuidance under one another, differing only in their props, so
 * that the cases named by the group titles can be compared. No state is kept here.
 */
import { DriverDossierGuidance } from '@/dossier/data/DriverDossierGuidance';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';

export default function DossierPage() {
  return <GalleryNavigator title="Hồ sơ tài xế" screen={Dossier} />;
}

/**
 * The document keys are optional: the bank and personal groups leave them out, while identity
 * passes two and portrait one.
 */
function Dossier() {
  return (
    <Groups>
      <Group title="Căn cước">
        <DriverDossierGuidance
          groupId="identity"
          category="bike"
          bundledDocumentKeys={['cccdFront', 'cccdBack']}
          beforeFields
        />
      </Group>
      <Group title="Ngân hàng">
        <DriverDossierGuidance groupId="bank" category="car" />
      </Group>
      <Group title="Không có ảnh mẫu">
        <DriverDossierGuidance groupId="portrait" category="car" bundledDocumentKeys={['portraitWaist']} />
      </Group>
      <Group title="Chỉ hướng dẫn">
        <DriverDossierGuidance groupId="personal" category="car" />
      </Group>
    </Groups>
  );
}
