/*
 * Wraps the date input with its label, hint and error; it keeps no state, so the caller holds and
 * checks the text.
 */
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'

interface Props {
  dia: string
  erro: string | null
  aoMudar: (dia: string) => void
}

export const CampoDoPagamento = ({ dia, erro, aoMudar }: Props) => (
  <CampoForm label="Dia do pagamento" hint="Sai no contracheque e vai ao eSocial." error={erro}>
    <CampoData value={dia} aoMudar={aoMudar} className="sm:max-w-48" />
  </CampoForm>
)
