/*
 * A form field for choosing the appearance of a clock among the original and the saved models. An
 * empty choice means the company default, and `aoMudar` then receives null with no name.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { APARENCIA_ORIGINAL, aparenciaDoAparelho, modelosDaEmpresa } from './aparencia'
import { useAparenciasGuardadas } from './useAparencia'

interface Props {
  rotulo: string
  disabled?: boolean
  value: string | null | undefined
  /** Nulo: o padrão da empresa. */
  aoMudar: (aparenciaId: string | null, nome: string | undefined) => void
}

/** Entre os modelos já salvos: é só deles que o tablet sabe. */
export function EscolhaDoModelo({ rotulo, disabled, value, aoMudar }: Props) {
  const guardadas = useAparenciasGuardadas().data
  const modelos = [APARENCIA_ORIGINAL, ...modelosDaEmpresa(guardadas)]
  // A stored id that matches no model shows as the empty option, without calling `aoMudar`: the
  // saved value changes only when someone chooses.
  const achar = (procurado: unknown) => modelos.find(({ id }) => id === procurado)
  return (
    <CampoForm label={rotulo}>
      <Selecao
        disabled={disabled}
        value={achar(value)?.id ?? ''}
        aoEscolher={valor => aoMudar(valor || null, achar(valor)?.nome)}
        vazio={`Padrão da empresa (${aparenciaDoAparelho(guardadas, null).nome})`}
        opcoes={modelos}
      />
    </CampoForm>
  )
}
