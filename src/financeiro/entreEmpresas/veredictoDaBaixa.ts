/*
 * Decides whether a title may be paid or received through an account of another company, and
 * stamps the payments that were accepted as a loan. `veredictoDaBaixa` judges one title against
 * one account: accept, ask for confirmation or block. `carimbarBaixasEntreEmpresas` applies that
 * verdict to an edit, first finding which payments are new or moved to another account. The stamp
 * it writes is what the current account later reads to know whose account it was.
 */
import type { CarimboEntreEmpresas, Despesa, PagamentoDaDespesa } from '@/data/lancamentos/despesa'
import { comPontoFinal } from '@/data/texto/basico'
import { recebimentosDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import type { ContaFinanceira } from '../contas/tipos'
import { pagamentosDaDespesa } from '../saldoDaDespesa'
import { ONDE_LIBERAR_ENTRE_EMPRESAS, type PoliticaEntreEmpresas } from './veredictoDaTransferencia'

export type LadoDaBaixa = 'pagar' | 'receber'

/**
 * `conta` is the account the new payments use. It is not looked up from the payments themselves,
 * so the caller has to pass the matching one.
 */
export interface ContaDaBaixa {
  conta: Pick<ContaFinanceira, 'apelido' | 'empresaId' | 'tipo'> | null | undefined
  politica?: PoliticaEntreEmpresas
  confirmou: boolean
  nomeDaEmpresa: (id: string) => string
  por: string
  agoraIso: string
}

/**
 * `bloqueado` separates a refusal that confirmation cannot lift from one that it can. `entre` is
 * null when no crossing was established, and `carimbo` is present just when a crossing was
 * confirmed.
 */
export interface VeredictoDaBaixa {
  ok: boolean
  bloqueado: boolean
  entre: { empresaDoTituloId: string; empresaDaContaId: string } | null
  carimbo: CarimboEntreEmpresas | null
  recusa: string | null
}

/** Baixar um título pela conta de outra empresa do grupo é um empréstimo entre as duas. */
export function veredictoDaBaixa(
  pedido: ContaDaBaixa & { titulo: { empresaId?: string | null }; tipo: LadoDaBaixa },
): VeredictoDaBaixa {
  const { titulo, conta, nomeDaEmpresa } = pedido
  const empresaDoTituloId = titulo.empresaId?.trim()
  const empresaDaContaId = conta?.empresaId?.trim()
  const aceito = { ok: true, bloqueado: false, entre: null, carimbo: null, recusa: null }
  // An unknown company on either side is accepted without a stamp, because there is no pair to
  // record a loan between.
  if (!empresaDoTituloId || !empresaDaContaId || empresaDoTituloId === empresaDaContaId) return aceito

  const entre = { empresaDoTituloId, empresaDaContaId }
  const doTitulo = nomeDaEmpresa(empresaDoTituloId)
  const daConta = nomeDaEmpresa(empresaDaContaId)
  // Tested before the confirmation, so under this policy ticking the box changes nothing. Other
  // values, including a missing policy, go on to ask for confirmation.
  if (pedido.politica === 'bloquear') {
    const recusa = `A conta${conta?.apelido ? ` "${conta.apelido}"` : ''} é de ${daConta} e este título é de ${doTitulo}: ${pedido.tipo} por ela seria empréstimo entre empresas do grupo, e este ambiente bloqueia isso. Escolha uma conta da mesma empresa do título — ou um administrador libera em ${ONDE_LIBERAR_ENTRE_EMPRESAS}.`
    return { ok: false, bloqueado: true, entre, carimbo: null, recusa }
  }
  if (pedido.confirmou)
    return { ...aceito, entre, carimbo: { empresaDaContaId, confirmadoPor: pedido.por, em: pedido.agoraIso } }
  const recusa = `A conta é de ${daConta} e o título é de ${comPontoFinal(doTitulo)} Marque "Entendi" para registrar o empréstimo entre as empresas — ou escolha uma conta de ${comPontoFinal(doTitulo)}`
  return { ok: false, bloqueado: false, entre, carimbo: null, recusa }
}

export const textoEntreEmpresas = (lado: LadoDaBaixa, doTitulo: string, daConta: string): string =>
  lado === 'pagar'
    ? `${daConta} vai pagar uma conta de ${doTitulo}: fica registrado que ${doTitulo} deve esse valor a ${daConta} (conta corrente entre empresas). A despesa continua de ${doTitulo}; para ${daConta} é empréstimo, não despesa.`
    : `O dinheiro de ${doTitulo} vai entrar numa conta de ${daConta}: fica registrado que ${daConta} deve esse valor a ${doTitulo} (conta corrente entre empresas). A receita continua de ${doTitulo}; para ${daConta} é empréstimo, não receita.`

/**
 * Ties each collection to the field its payments are written back to, the direction used in the
 * message and the reader that lists them.
 */
const BAIXAS = {
  faturas: { campo: 'recebimentos', tipo: 'receber', ler: (titulo: object) => recebimentosDaFatura(titulo as Fatura) },
  despesas: { campo: 'pagamentos', tipo: 'pagar', ler: (titulo: object) => pagamentosDaDespesa(titulo as Despesa) },
} as const

/**
 * O mesmo veredicto sobre a mudança de um título: só se julgam e carimbam as baixas que ela acrescenta, ou põe noutra conta. A
 * que já traz o carimbo foi aceita antes.
 */
export function carimbarBaixasEntreEmpresas<T extends Fatura | Despesa>(
  pedido: ContaDaBaixa & { colecao: keyof typeof BAIXAS; titulo: T; patch: Partial<T> },
):
  | { ok: true; patch: Partial<T>; entre: VeredictoDaBaixa['entre'] }
  | { ok: false; recusa: string; bloqueado: boolean } {
  const { titulo, patch } = pedido
  const { campo, tipo, ler } = BAIXAS[pedido.colecao]
  const havia = ler(titulo)
  // Payments are compared by position with those the title had. Going from [contaA] to [contaA,
  // contaB], index 1 is new; going from [contaA] to [contaB], index 0 changed account. A payment
  // with its account cleared is not counted as moved.
  const entrouNaConta = ({ contaBancariaId, entreEmpresas }: PagamentoDaDespesa, i: number) =>
    !entreEmpresas && (i >= havia.length || (!!contaBancariaId && contaBancariaId !== havia[i]?.contaBancariaId))
  // The patch is laid over the title before reading, so a patch that leaves payments out gives the
  // existing ones.
  const depois = ler({ ...titulo, ...patch })
  // Leaving before the verdict lets other edits through on a title whose old payments would be
  // refused today.
  if (!depois.some(entrouNaConta)) return { ok: true, patch, entre: null }
  const { recusa, bloqueado, carimbo, entre } = veredictoDaBaixa({ ...pedido, tipo })
  if (recusa) return { ok: false, recusa, bloqueado }
  // No refusal and no stamp means no crossing was found, so the patch goes back untouched.
  if (!carimbo) return { ok: true, patch, entre }
  // The full list is written back, since the patch replaces the field as a whole; earlier payments
  // keep what they had.
  const linhas = depois.map((linha, i) => (entrouNaConta(linha, i) ? { ...linha, entreEmpresas: carimbo } : linha))
  return { ok: true, patch: { ...patch, [campo]: linhas }, entre }
}
