/*
 * Warns about a transfer between accounts of different companies, which counts as a loan within
 * the group. AvisoDaTransferencia takes two accounts, applies the environment's policy and passes
 * the answer to AvisoEntreEmpresas, which draws it. The confirmation tick belongs to the caller,
 * and neither component stops a save by itself.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import type { ContaFinanceira } from '../contas/tipos'
import { useEntreEmpresas } from './useEntreEmpresas'
import {
  ONDE_LIBERAR_ENTRE_EMPRESAS,
  type RespostaEntreEmpresas,
  textoDasContasSemEmpresa,
  veredictoDaTransferencia,
} from './veredictoDaTransferencia'

interface Confirmacao {
  /**
   * Set when linking to something that already exists: it turns a block into a request for
   * confirmation.
   */
  ligandoExistente?: boolean
  confirmado: boolean
  aoConfirmar: (marcado: boolean) => void
  compacto?: boolean
}

interface Props extends Confirmacao {
  /**
   * Decides which notice appears; semEmpresa is looked at just when this is 'mesma-empresa'.
   */
  resposta: RespostaEntreEmpresas
  /** Os apelidos das contas que não dizem de que empresa são. */
  semEmpresa: readonly string[]
  contaDe: string
  empresaDe: string
  contaPara: string
  empresaPara: string
}

export function AvisoEntreEmpresas(props: Props) {
  const { resposta, semEmpresa, contaDe, empresaDe, contaPara, empresaPara, confirmado, aoConfirmar } = props
  // Accounts with no company can also reach this answer, so the notice names them; with none to
  // name, nothing is drawn.
  if (resposta === 'mesma-empresa')
    return semEmpresa.length ? (
      <p data-aviso-entre-empresas="sem-empresa" className="text-xs text-slate-500">
        {textoDasContasSemEmpresa(semEmpresa)}
      </p>
    ) : null

  // With 'bloqueado' and ligandoExistente, this is false, so the tick box shows instead of the
  // refusal. Any other answer that gets here also asks for confirmation.
  const bloqueado = resposta === 'bloqueado' && !props.ligandoExistente
  const deQuemSao = (
    <>
      {contaDe} é de <b>{empresaDe}</b> e {contaPara} é de <b>{empresaPara}</b>
    </>
  )
  return (
    <div
      data-aviso-entre-empresas={bloqueado ? 'bloqueado' : 'confirmar'}
      className={props.compacto ? '[&_p]:text-xs' : undefined}
    >
      {bloqueado ? (
        <Aviso gravidade="impede">
          <p className="font-semibold">Transferência entre empresas diferentes está bloqueada neste ambiente.</p>
          <p>
            {deQuemSao}: isto seria empréstimo entre empresas do grupo, e a empresa escolheu não registrar isso aqui.
            Para permitir, um administrador muda em <b>{ONDE_LIBERAR_ENTRE_EMPRESAS}</b>.
          </p>
        </Aviso>
      ) : (
        <Aviso>
          <p className="font-semibold">Isto é dinheiro de uma empresa para outra.</p>
          <p>
            {deQuemSao}: é empréstimo entre empresas do grupo (mútuo), não transferência dentro da empresa. O registro
            sai marcado assim — o contador classifica.
          </p>
          <LinhaDeMarcar checked={confirmado} aoMudar={aoConfirmar}>
            Entendi: é empréstimo entre empresas do grupo
          </LinhaDeMarcar>
        </Aviso>
      )}
    </div>
  )
}

/**
 * Just the two fields needed, so a caller can describe an end without a whole account.
 */
type Ponta = Pick<ContaFinanceira, 'apelido' | 'empresaId'>

/** O aviso de duas contas, pela política do ambiente. */
export function AvisoDaTransferencia({
  origem,
  destino,
  ...confirmacao
}: Confirmacao & { origem: Ponta; destino: Ponta }) {
  // The policy comes from the hook, so callers don't pass it and can't disagree about it.
  const { politica, nomeDaEmpresa } = useEntreEmpresas()
  return (
    <AvisoEntreEmpresas
      {...confirmacao}
      resposta={veredictoDaTransferencia({ origem, destino, politica }).resposta}
      semEmpresa={[origem, destino].flatMap(({ apelido, empresaId }) => (empresaId ? [] : apelido))}
      contaDe={origem.apelido}
      empresaDe={nomeDaEmpresa(origem.empresaId)}
      contaPara={destino.apelido}
      empresaPara={nomeDaEmpresa(destino.empresaId)}
    />
  )
}
