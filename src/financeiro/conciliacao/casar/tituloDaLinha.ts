/*
 * Turns a bank line into a title of its own, an expense for money that left or an invoice for
 * money that came in, and pairs it with the patch that settles it. Both builders make the title
 * open, run it through the same payment or receipt routine used elsewhere, keep only the resulting
 * patch and add the line's marks to it. Nothing is saved here: the caller gets both halves.
 */
import { diaEmMesAberto } from '@/data/calendario/competenciaFechada'
import type { Despesa } from '@/data/lancamentos/despesa'
import { registrarRecebimento } from '@/faturamento/receber/registrarRecebimento'
import type { Fatura } from '@/faturamento/tipos'
import { registrarPagamento } from '../../registrarPagamento'
import { carimbar, novoCarimbo } from './carimbos'
import { limparMemo } from './linha'
import type { TransacaoDoExtrato } from './tipos'

/** O título que a linha cria, como era antes de ela o pagar, e a baixa que ela lhe dá. */
interface Nascimento<T> {
  titulo: T
  patch: Partial<T>
}

interface Origem {
  id: string
  transacao: TransacaoDoExtrato
  conta: { id: string; empresaId?: string } | null
  /** Se o mês da linha já fechou, o título pesa no primeiro aberto, e só o pagamento fica no dia do banco. */
  fechadoAte?: string | null
}

const CRIADA = 'Criada pela conciliação — estava no extrato e não no sistema.'
const SOBRA = 'Sobra de um recebimento conciliado com vários títulos — crédito não identificado.'

/**
 * The company chosen by the user wins over the account's; with neither, the key is left out
 * instead of being set to undefined.
 */
const camposDeEmpresa = (escolhida: string | undefined, daConta: string | undefined) =>
  escolhida || daConta ? { empresaId: escolhida || daConta } : {}

/**
 * The stamp is built over an empty record because the title is new and has no earlier stamps to
 * keep. `criadoPelaLinha` holds the fitid, which ties the title to the line that created it.
 */
const marcasDaLinha = ({ transacao, conta }: Origem, daSobra?: true) => ({
  ...carimbar({}, { ...novoCarimbo({}, transacao, conta?.id), ...(daSobra && { daSobra }) }, '').campos,
  criadoPelaLinha: transacao.fitid,
})

export function despesaDaLinha(
  origem: Origem,
  escolha: Pick<Despesa, 'categoriaId' | 'postoId' | 'centroCustoId' | 'empresaId' | 'criadoPorUid' | 'criadoPor'>,
): Nascimento<Despesa> {
  const { id, transacao, conta, fechadoAte } = origem
  const { categoriaId, postoId, centroCustoId, empresaId, criadoPorUid, criadoPor } = escolha
  const em = transacao.data
  const valorCentavos = Math.abs(transacao.valorCentavos)
  // A line of -15000 gives an expense of 15000. If its month is closed, only `dataCompetencia`
  // moves; the due date stays on the bank's day. A cost centre excludes `postoId`, so the two are
  // never set together.
  const titulo: Despesa = {
    id,
    valorCentavos,
    status: 'Pendente',
    dataCompetencia: diaEmMesAberto(em, fechadoAte),
    dataVencimento: em,
    observacao: CRIADA,
    descricao: limparMemo(transacao.memo) || 'Débito do extrato',
    categoriaId: categoriaId || 'des-bancarias',
    ...(centroCustoId ? { centroCustoId } : postoId && { postoId }),
    ...(criadoPorUid && { criadoPorUid }),
    ...(criadoPor && { criadoPor }),
    ...camposDeEmpresa(empresaId, conta?.empresaId),
  }
  const { patch } = registrarPagamento(titulo, { em, valorCentavos, contaBancariaId: conta?.id ?? null })
  // The marks are spread last, so they prevail over any field of the same name in the payment
  // patch.
  return { titulo, patch: { ...patch, ...marcasDaLinha(origem) } }
}

export function recebimentoDaLinha(
  origem: Origem,
  escolha: { clienteId: string; descricao?: string; valorCentavos?: number; daSobra?: true },
): Nascimento<Fatura> {
  // The amount defaults to the whole line, sign included. For a leftover the caller passes the
  // part: of 100000 received with 90000 already matched, it would be 10000.
  const { id, transacao, conta, fechadoAte } = origem
  const { clienteId, valorCentavos = transacao.valorCentavos, daSobra } = escolha
  const em = transacao.data
  const titulo: Fatura = {
    id,
    clienteId,
    valorCentavos,
    observacao: daSobra ? SOBRA : CRIADA,
    status: 'Emitida',
    dataVencimento: em,
    dataEmissao: em,
    competencia: diaEmMesAberto(em, fechadoAte).slice(0, 7),
    descricao: escolha.descricao?.trim() || limparMemo(transacao.memo) || 'Recebimento do extrato',
    ...camposDeEmpresa(undefined, conta?.empresaId),
  }
  const { patch } = registrarRecebimento(titulo, { em, valorCentavos, contaBancariaId: conta?.id ?? null })
  return { titulo, patch: { ...patch, ...marcasDaLinha(origem, daSobra) } }
}
