/*
 * Asks for the company's name before a high-impact change; it only displays the name and reports
 * what is typed through `mudar`, so comparing `valor` with `nome` and holding back the action
 * belong to the caller.
 */
import { formatarCnpj } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'

interface Props {
  nome: string
  cnpj?: string
  valor: string
  mudar: (digitado: string) => void
}

export const ConfirmacaoDeAltoImpacto = ({ nome, cnpj, valor, mudar }: Props) => (
  <Aviso>
    <p>Esta mudança é de alto impacto. Para confirmar, digite o nome da empresa:</p>
    <p className="my-1">
      <strong>{nome}</strong> · CNPJ {cnpj ? formatarCnpj(cnpj) : '—'}
    </p>
    <CampoTexto aria-label="Digite o nome da empresa para confirmar" autoComplete="off" value={valor} aoMudar={mudar} />
  </Aviso>
)
