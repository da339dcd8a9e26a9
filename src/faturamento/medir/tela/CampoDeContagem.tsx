/*
 * Shows a labelled count field, zero when there is no value, and hands back a number made from the
 * first six digits typed, so an emptied field gives 0.
 */
import { soDigitos } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'

interface Props {
  rotulo: string
  valor: number | undefined
  aoMudar: (valor: number) => void
}

export const CampoDeContagem = ({ rotulo, valor = 0, aoMudar }: Props) => (
  <CampoForm label={rotulo}>
    <CampoTexto
      inputMode="numeric"
      className="text-right tabular-nums"
      value={String(valor)}
      onFocus={({ target }) => target.select()}
      aoMudar={texto => aoMudar(Number(soDigitos(texto).slice(0, 6)))}
    />
  </CampoForm>
)
