import type { Mes } from '@/data/calendario/dias'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { validarDiaDoPagamento } from '../diaDoPagamento'

interface Props {
  competencia: Mes
  dia: string
  aoMudar: (dia: string) => void
}

export const CampoDoPagamento = ({ competencia, dia, aoMudar }: Props) => (
  <CampoForm
    label="Dia do pagamento"
    hint="Sai no contracheque e vai ao eSocial."
    error={validarDiaDoPagamento(dia, competencia).erro}
  >
    <CampoData value={dia} aoMudar={aoMudar} className="sm:max-w-48" />
  </CampoForm>
)
