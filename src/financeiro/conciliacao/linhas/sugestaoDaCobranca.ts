/*
 * Works out whether the money of one incoming statement line belongs to a grouped charge, and
 * words the advice to show for it. Each active charge is first evaluated against the line: which
 * open invoices the amount would settle, and whether the memo quotes the charge's number. Those
 * results decide between a single match, an ambiguous one, a charge already settled, or null. A
 * single match by number comes before one by amount, and the already-settled check runs only when
 * neither finds a candidate. Nothing is written here.
 */
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { soDigitos } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { CobrancaAgrupada, FaturasPorId } from '@/faturamento/cobrar/agrupada/tipos'
import { recebimentosDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { carimbosDoTitulo, temCarimboDaLinha } from '../casar/carimbos'
import { comoOClienteReteve, saldosNoDia, type TituloParaCombinar } from '../casar/combinacoes'
import { quemPagou } from '../casar/quemPagou'
import type { TransacaoDoExtrato } from '../casar/tipos'
import { umaFatura } from '../casar/titulo'
import { donosDoDocumento, type PorDocumento } from './donoDoDocumento'

type Cobranca = Pick<CobrancaAgrupada, 'id' | 'numero' | 'status' | 'pagadorClienteId' | 'faturas'>

interface Pedido {
  transacao: TransacaoDoExtrato
  cobrancas: readonly Cobranca[]
  faturas: FaturasPorId
  contaId?: string
  nomesDeClientes?: ReadonlyMap<string, string>
  /** Sem ele, não se sabe quem a linha nomeia. */
  cadastrados?: PorDocumento
}

type SugestaoDaCobranca = { texto: string } & (
  | {
      tipo: 'casar'
      motivo: 'txid' | 'valor'
      cobrancaId: string
      numero: string
      saldoCentavos: number
      escolhidos: TituloParaCombinar[]
    }
  | { tipo: 'ambigua'; numeros: string[] }
  | { tipo: 'ja-baixada' }
)

/**
 * The position in the charge's own list goes along as ordem. Skipped invoices leave gaps in it,
 * but the relative order stays that of the charge.
 */
function faturasDaCobranca(cobranca: Cobranca, pedido: Pedido): TituloParaCombinar[] {
  const { transacao, contaId } = pedido
  return cobranca.faturas.flatMap(({ faturaId: id, numero }, ordem) => {
    const fatura = pedido.faturas.get(id)
    // The link has to hold from both sides: an invoice the charge lists, but whose own agrupamento
    // points elsewhere or nowhere, is left out.
    if (!fatura || !faturaEmAberto(fatura) || fatura.agrupamento?.id !== cobranca.id) return []
    const saldos = saldosNoDia(umaFatura(fatura), transacao.data)
    if (saldos.saldoCentavos <= 0 || temCarimboDaLinha(fatura, transacao, contaId)) return []
    // The far-future date stands in for a missing due date, so that, compared as text, it comes
    // after the real ones.
    return {
      lado: 'fatura' as const,
      colecao: 'faturas' as const,
      id,
      ...saldos,
      ordem,
      agrupamentoId: cobranca.id,
      descricao: `Fatura ${fatura.numero || numero || id.slice(0, 6)} (cobrança ${cobranca.numero})`,
      data: fatura.dataVencimento || '9999-12-31',
      donoId: cobranca.pagadorClienteId,
      donoNome: pedido.nomesDeClientes?.get(cobranca.pagadorClienteId) || 'pagador',
    }
  })
}

/** Se só o valor diz que é esta cobrança, e a linha nomeia outro, o dinheiro é do outro; e um empréstimo, do banco. */
function nomeiaOutro({ pagadorClienteId }: Cobranca, { transacao, cadastrados }: Pedido): boolean {
  if (quemPagou(transacao, { cadastrados }).pelo === 'banco') return true
  // Without cadastrados the list is empty and the charge is not ruled out. With several owners,
  // one being the payer is enough: owners A and B with payer B give false.
  const donos = cadastrados ? donosDoDocumento(transacao, cadastrados) : []
  return donos.length > 0 && !donos.some(({ clienteId }) => clienteId === pagadorClienteId)
}

function avaliar(cobranca: Cobranca, pedido: Pedido) {
  const escolhidos = comoOClienteReteve(faturasDaCobranca(cobranca, pedido), pedido.transacao.valorCentavos)
  const digitos = soDigitos(cobranca.numero)
  // Separators are removed on both sides: number "2026-0012" becomes "20260012" and is found in a
  // memo with "2026/0012". Shorter numbers don't count, as a few digits could turn up by chance
  // inside another number.
  const citada = digitos.length >= 8 && pedido.transacao.memo.replace(/[-./]/g, '').includes(digitos)
  return { cobranca, escolhidos, citada, saldoCentavos: escolhidos.reduce((soma, um) => soma + um.saldoCentavos, 0) }
}

type Avaliada = ReturnType<typeof avaliar>

function casar({ cobranca: { id, numero }, escolhidos, saldoCentavos }: Avaliada, motivo: 'txid' | 'valor') {
  const porque = motivo === 'txid' ? 'O histórico do banco traz o número' : 'O valor bate com o saldo'
  const texto = `${porque} da cobrança ${numero} (${escolhidos.length} fatura(s), ${formatarCentavos(saldoCentavos)} em aberto). Conciliar com a cobrança baixa as faturas dela na ordem da cobrança.`
  return { tipo: 'casar', motivo, cobrancaId: id, numero, saldoCentavos, escolhidos, texto } as const
}

/**
 * Returns a list of none or one, so that the caller can flatten the answers of several charges and
 * take the first.
 */
function jaBaixada({ cobranca, citada, escolhidos }: Avaliada, pedido: Pedido): SugestaoDaCobranca[] {
  const { faturas, transacao } = pedido
  const recebidos = cobranca.faturas
    .flatMap(({ faturaId }) => faturas.get(faturaId) ?? [])
    .flatMap(fatura => recebimentosDaFatura(fatura).map(recebimento => ({ ...recebimento, fatura })))
    .filter(({ agrupamentoId }) => agrupamentoId === cobranca.id)
  const carimbada = recebidos.some(({ fatura }) => carimbosDoTitulo(fatura).length)
  // A stamp on one received invoice discards all the charge's receipts. Quoting the number only
  // spares the check on who paid.
  const naoESua = carimbada || (!citada && nomeiaOutro(cobranca, pedido))
  // Receipts are added up by day, since one payment may have settled several invoices: 30000 and
  // 20000 on the same day match a line of 50000.
  const [dia] =
    [...agruparPor(naoESua ? [] : recebidos, ({ em }) => em.slice(0, 10))].find(
      ([, doDia]) => doDia.reduce((soma, um) => soma + um.valorCentavos, 0) === transacao.valorCentavos,
    ) ?? []
  // With no matching day, a quoted number is still enough if the charge has no open invoice left
  // to settle; the text then gives no date.
  if (!dia && !(citada && !escolhidos.length)) return []
  const quando = dia ? ` em ${diaBr(dia)} (${formatarCentavos(transacao.valorCentavos)})` : ''
  const texto = `Esta linha parece ser o pagamento da cobrança ${cobranca.numero}, que JÁ foi baixada pelo painel da cobrança${quando}. NÃO crie recebimento avulso — o mesmo dinheiro entraria duas vezes. Ignore a linha com o motivo "já baixada pela cobrança ${cobranca.numero}".`
  return [{ tipo: 'ja-baixada', texto }]
}

export function sugestaoDaCobranca(pedido: Pedido): SugestaoDaCobranca | null {
  const { valorCentavos } = pedido.transacao
  if (valorCentavos <= 0) return null
  const ativas = pedido.cobrancas.filter(({ status }) => status === 'ativa').map(uma => avaliar(uma, pedido))
  const abertas = ativas.filter(({ escolhidos }) => escolhidos.length)
  const peloNumero = abertas.filter(({ citada }) => citada)
  const peloValor = abertas.filter(um => um.saldoCentavos === valorCentavos && !nomeiaOutro(um.cobranca, pedido))
  // The amount isn't compared here: a charge quoted alone wins even if its balance differs from
  // the line.
  if (peloNumero.length === 1) return casar(peloNumero[0]!, 'txid')
  if (peloValor.length === 1) return casar(peloValor[0]!, 'valor')
  // Reached with none or several on each side. Several quoted charges are listed in preference to
  // those that only share the amount.
  const numeros = (peloNumero.length ? peloNumero : peloValor).map(({ cobranca }) => cobranca.numero)
  if (!numeros.length) return ativas.flatMap(uma => jaBaixada(uma, pedido))[0] ?? null
  const texto = `O valor desta linha bate com ${numeros.length} cobranças agrupadas (${numeros.join(', ')}) — escolha as faturas pelo "um lançamento, vários títulos". Não crie recebimento avulso: o dinheiro é de uma delas.`
  return { tipo: 'ambigua', numeros, texto }
}

/** O dinheiro de uma cobrança agrupada entraria duas vezes. */
export const recusaDoRecebimentoAvulso = (sugestao: SugestaoDaCobranca | null): string | null =>
  sugestao && sugestao.tipo !== 'casar' ? sugestao.texto : null
