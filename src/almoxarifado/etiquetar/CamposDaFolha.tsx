/*
 * Renders the copies field and, when the sheet holds more than one label, the field for the
 * starting position. It keeps no state: the parent owns both values.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoQuantidade } from '../itens/CampoQuantidade'
import { etiquetasPorFolha, type FormatoDeEtiqueta } from './modelosDeEtiqueta'

interface Props {
  folha: FormatoDeEtiqueta | null
  copias: number
  primeira: number
  /**
   * Receives just the field that changed, for the parent to merge. An empty or zero entry is not
   * reported.
   */
  mudar: (campos: { copias?: number; primeira?: number }) => void
}

/** As cópias e, numa folha já começada, onde continuar. */
export function CamposDaFolha({ folha, copias, primeira, mudar }: Props) {
  // Without a format it counts as one label, which hides the starting field.
  const naFolha = folha ? etiquetasPorFolha(folha) : 1
  return (
    <>
      <CampoForm label="Cópias de cada">
        <CampoQuantidade valor={copias} min={1} max={100} aoMudar={novo => novo && mudar({ copias: novo })} />
      </CampoForm>
      {naFolha > 1 && (
        <CampoForm label="Começar na etiqueta" hint={`De 1 a ${naFolha}, para aproveitar uma folha já usada.`}>
          <CampoQuantidade valor={primeira} min={1} max={naFolha} aoMudar={nova => nova && mudar({ primeira: nova })} />
        </CampoForm>
      )}
    </>
  )
}
