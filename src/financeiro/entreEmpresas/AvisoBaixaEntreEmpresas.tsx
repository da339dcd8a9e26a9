/*
 * Warns that a bill or invoice is being settled through an account of another group company. The
 * caller computes the verdict and holds the confirmation tick; this component shows either a block
 * with its reason or a box to tick.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { type LadoDaBaixa, textoEntreEmpresas, type VeredictoDaBaixa } from './veredictoDaBaixa'

interface Props {
  veredicto: VeredictoDaBaixa
  tipo: LadoDaBaixa
  nomeDaEmpresa: (id: string) => string
  confirmado: boolean
  aoConfirmar: (marcado: boolean) => void
}

export function AvisoBaixaEntreEmpresas({ veredicto, tipo, nomeDaEmpresa, confirmado, aoConfirmar }: Props) {
  const { entre, bloqueado, recusa } = veredicto
  if (!entre) return null
  // For 'pagar', the account's company paid the other's bill, so the bill's company owes it.
  // Otherwise the account received the other's money, and the debt runs the opposite way.
  const doTitulo = nomeDaEmpresa(entre.empresaDoTituloId)
  const daConta = nomeDaEmpresa(entre.empresaDaContaId)
  return (
    <div data-aviso-baixa-entre-empresas={bloqueado ? 'bloqueado' : 'confirmar'}>
      {bloqueado ? (
        <Aviso gravidade="impede">
          <strong>Esta conta é de outra empresa do grupo — bloqueado neste ambiente.</strong> {recusa}
        </Aviso>
      ) : (
        <Aviso>
          <p>
            <strong>Esta conta é de outra empresa do grupo.</strong> {textoEntreEmpresas(tipo, doTitulo, daConta)}
          </p>
          <LinhaDeMarcar checked={confirmado} aoMudar={aoConfirmar}>
            Entendi:{' '}
            {tipo === 'pagar' ? `${doTitulo} fica devendo a ${daConta}` : `${daConta} fica devendo a ${doTitulo}`}
          </LinhaDeMarcar>
        </Aviso>
      )}
    </div>
  )
}
