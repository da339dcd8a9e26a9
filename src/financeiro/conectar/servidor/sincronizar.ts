/*
 * Brings the bank's entries and balances into the system for the linked accounts of one
 * connection. sincronizar first refreshes the connection's status, then reads a period for each
 * account, and guardarLancamentos compares it with what is stored. The result is a set of
 * differences: new entries are written, and those the bank stopped showing are marked, not
 * deleted. The last-search date is stamped at the end.
 */
import { createHash } from 'node:crypto'
import { recusa } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, diaNoFuso, hoje } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { TransacaoDoExtrato } from '../../conciliacao/casar/tipos'
import { type ContaFinanceira, comOSaldoDoBanco } from '../../contas/tipos'
import { DIAS_RELIDOS, textoDaConexao } from '../conexao'
import type { ConexaoBancaria, TransacaoSincronizada } from '../tipos'
import type { Agregador } from './agregador'
import { caminhoDaConexao, contasDaConexao } from './conexoes'

const POR_COMMIT = 400

const transacoesDesde = (banco: Banco, orgId: string, contaId: string, desde: Dia) =>
  banco.buscar<TransacaoSincronizada>(`orgs/${orgId}/bancos_transacoes`, {
    filtros: [
      ['contaId', '==', contaId],
      ['data', '>=', desde],
    ],
  })

// Há bancos que repetem o identificador em outro movimento: o dia e o valor entram na chave.
const idDaTransacao = (contaId: string, { fitid, data, valorCentavos }: TransacaoDoExtrato) =>
  createHash('sha256').update([contaId, fitid, data, valorCentavos].join('\n')).digest('hex').slice(0, 32)

async function guardarLancamentos(
  banco: Banco,
  orgId: string,
  { id: contaId, conexaoId, empresaId }: ContaFinanceira,
  desde: Dia,
  doBanco: readonly TransacaoDoExtrato[],
): Promise<number> {
  const guardadas = await transacoesDesde(banco, orgId, contaId, desde)
  // Entries already marked as gone stay out, so one that the bank shows again counts as new and is
  // written without sumiuEm.
  const aVista = new Map(guardadas.filter(({ sumiuEm }) => !sumiuEm).map(uma => [uma.id, uma]))
  // The cut at desde must match the stored query, or an older entry would look new at each search.
  // Entries with the same key collapse into one.
  const vieram = new Map(doBanco.filter(({ data }) => data >= desde).map(um => [idDaTransacao(contaId, um), um]))
  const novas = [...vieram]
    .filter(([id]) => !aVista.has(id))
    .map(([id, um]) => ({ ...um, id, contaId, conexaoId, empresaId: empresaId || null }))
  const sumidas = [...aVista.values()]
    .filter(({ id }) => !vieram.has(id))
    .map(uma => ({ ...uma, sumiuEm: agoraEmISO() }))
  const mudadas = [...novas, ...sumidas]
  // 900 changes go in batches of 400, 400 and 100. If one fails, the earlier ones stay written,
  // and the next search finds them by their id and writes the rest.
  for (let i = 0; i < mudadas.length; i += POR_COMMIT) {
    const lote = banco.lote()
    for (const { id, ...dados } of mudadas.slice(i, i + POR_COMMIT))
      lote.gravar(`orgs/${orgId}/bancos_transacoes/${id}`, dados)
    await banco.escrever(lote)
  }
  return novas.length
}

/** Busca o extrato e o saldo das contas ligadas. O que der errado fica escrito na ligação, e é lançado. */
export async function sincronizar(banco: Banco, orgId: string, agregador: Agregador, conexao: ConexaoBancaria) {
  const caminho = caminhoDaConexao(orgId, conexao.id)
  // Wraps the conversations with the aggregator; a database failure passes through without being
  // noted on the connection.
  async function anotandoAFalha<R>(conversa: Promise<R>): Promise<R> {
    try {
      return await conversa
    } catch (erro) {
      const mensagem = motivoDoErro(erro)
      // statusDetalhe is cleared because textoDaConexao prefers it to the error message, and an
      // old detail would hide this failure.
      await banco.atualizar(caminho, { status: 'erro', statusDetalhe: null, ultimoErro: { mensagem } })
      throw recusa(mensagem)
    }
  }

  const item = await anotandoAFalha(agregador.item(conexao.itemId))
  const situacao = {
    status: item?.status ?? 'expirada',
    statusDetalhe: item?.statusDetalhe ?? null,
    consentimentoExpiraEm: item?.consentimentoExpiraEm ?? null,
    ultimoErro: null,
  }
  // Written before the refusal below, so the screen shows the new status even when the search
  // stops. An item the aggregator no longer knows counts as expirada.
  await banco.atualizar(caminho, situacao)
  if (item?.status !== 'ativa') throw recusa(textoDaConexao({ ...conexao, ...situacao }).texto)

  // A last search on 31 July reads from 1 July; without one, the 30 days count back from today.
  const periodo = { de: somarDias(diaNoFuso(conexao.ultimaSincronizacaoEm) || hoje(), -DIAS_RELIDOS), ate: hoje() }
  const contas = await contasDaConexao(banco, orgId, conexao.id)
  let novas = 0
  for (const conta of contas) {
    const noBanco = item.contas.find(({ idNoProvedor }) => idNoProvedor === conta.contaNoProvedor)
    if (!noBanco) continue
    const lancamentos = await anotandoAFalha(agregador.lancamentos(conexao.itemId, noBanco.idNoProvedor, periodo))
    novas += await guardarLancamentos(banco, orgId, conta, periodo.de, lancamentos)
    // A balance the bank did not send leaves the stored one alone; zero is a real balance and goes
    // on.
    if (noBanco.saldoCentavos === undefined) continue
    const doBanco = { valorCentavos: Math.round(noBanco.saldoCentavos), em: periodo.ate, origem: 'api' } as const
    await banco.atualizar(`orgs/${orgId}/contas_financeiras/${conta.id}`, comOSaldoDoBanco(conta, doBanco))
  }
  // A failure in any account leaves the loop before this line, so the next search still starts
  // from the older date. With no account linked, nothing was received and no date is stamped.
  if (contas.length) await banco.atualizar(caminho, { ultimaSincronizacaoEm: agoraEmISO() })
  const resumo = `${pluralizar(novas, 'lançamento novo', 'lançamentos novos')} em ${pluralizar(contas.length, 'conta', 'contas')}${agregador.ensaio ? ', de ensaio' : ''}`
  return { novas: novas > 0, resumo }
}
