/*
 * Renders the required field where the user retypes the word PALAVRAS holds for the gesture; the
 * field compares nothing itself, showing just the error it is handed.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { PALAVRAS } from '../pedidoDePublicacao'

interface Props {
  gesto: keyof typeof PALAVRAS
  valor: string
  mudar: (texto: string) => void
  erro?: string | false | null
}

export const CampoDeConfirmacao = ({ gesto, valor, mudar, erro }: Props) => (
  <CampoForm label={`Digite ${PALAVRAS[gesto]} para confirmar`} required error={erro}>
    <CampoTexto value={valor} aoMudar={mudar} autoComplete="off" />
  </CampoForm>
)
