/*
 * Finds the warnings that approval limits raise for a batch of expenses, and holds the path and
 * reader of the limits document that the other server code shares. The work goes from cheap to
 * costly: it returns an empty map as soon as no expense can be held, no active limit asks for
 * approval, or there is nothing to read. Only after that are titles, purchases, contracts and
 * names loaded and handed to avisosDePagamentoPorLimite.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { hoje } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Contrato } from '@/faturamento/tipos'
import type { Compra } from '../../comprar/tipos'
import type { PostoDaMargem } from '../../margens/movimentoDoPeriodo'
import { juntarTitulos } from '../../periodo/buscasDoPeriodo'
import { lerTitulosDoPeriodo } from '../../periodo/servidor/lerTitulosDoPeriodo'
import { type CategoriaFinanceira, planoDeContasEfetivo } from '../../plano/planoDeContas'
import { nomesPorId } from '../alvos'
import { avisosDePagamentoPorLimite, esperaAprovacao, oQueLerParaOsAvisos } from '../avisosDePagamentoPorLimite'
import { COMPRAS_QUE_COMPROMETEM } from '../consumo'
import { ehGastoEssencial } from '../ehGastoEssencial'
import {
  COLECAO_DO_ESCOPO,
  type DocumentoDosLimites,
  type EscopoDoLimite,
  type LimiteDeGasto,
  pedeAprovacao,
} from '../tipos'

/**
 * Only the reading half of a transaction is asked for, so the same functions serve inside a
 * transaction and straight on the database.
 */
type Leitor = Pick<Transacao, 'ler' | 'buscar'>

export const caminhoDosLimites = (ambiente: string) => `orgs/${ambiente}/financeiro_config/limites` as const

/**
 * A missing document or a missing list both give an empty array, so callers need no separate case
 * for an environment without limits.
 */
export const lerLimites = async (t: Leitor, ambiente: string): Promise<LimiteDeGasto[]> =>
  (await t.ler<DocumentoDosLimites>(caminhoDosLimites(ambiente)))?.limites ?? []

// Um fechamento lança milhares de linhas de folha, e nenhuma delas precisa que se leia coisa alguma.
const podeSerSegurada = (conta: Despesa) =>
  esperaAprovacao(conta) && (!!conta.rateio?.length || !ehGastoEssencial(conta))

/** Pelo que está gravado, e só lendo os meses das contas que algum limite vigia. */
export async function lerAvisosDosLimites(t: Leitor, ambiente: string, contas: readonly Despesa[]) {
  const raiz = `orgs/${ambiente}`
  // Expenses are filtered before the limits are read: a batch with none that can be held costs no
  // read at all. An essential expense stays in if it has a rateio.
  const emJulgamento = contas.filter(podeSerSegurada)
  const exigentes = emJulgamento.length ? (await lerLimites(t, ambiente)).filter(pedeAprovacao) : []
  if (!exigentes.length) return new Map<string, string>()

  const config = await t.ler<{ categoriasFinanceiras?: CategoriaFinanceira[] }>(`${raiz}/config/dp`)
  const categorias = planoDeContasEfetivo(config?.categoriasFinanceiras)
  // Todos: o posto e o contrato que passaram a outro cliente contam para este nos meses em que foram dele.
  const deClientes = <T>(colecao: string) =>
    exigentes.some(({ escopo }) => escopo === 'cliente') ? t.buscar<T>(`${raiz}/${colecao}`) : []
  const postos = await deClientes<PostoDaMargem>('postos')
  // The posts have to be read before this call, which uses them to settle what else to load. From
  // here on its own list, aLer.limites, is the one evaluated.
  const aLer = oQueLerParaOsAvisos({ limites: exigentes, despesas: emJulgamento, postos, categorias })
  if (!aLer) return new Map<string, string>()

  const nomes = async (escopo: EscopoDoLimite) => {
    // Repeated targets are asked for once: two limits on post p and one on client c give [p] for
    // 'posto', [c] for 'cliente' and nothing for 'setor', which then skips its query.
    const ids = [...new Set(exigentes.flatMap(limite => (limite.escopo === escopo ? limite.alvoId : [])))]
    const colecao = `${raiz}/${COLECAO_DO_ESCOPO[escopo]}`
    return nomesPorId(
      ids.length ? await t.buscar<{ id: string; nome?: string }>(colecao, { filtros: [[CAMPO_ID, 'in', ids]] }) : [],
    )
  }
  const { faturas, despesas } = await lerTitulosDoPeriodo(t, ambiente, aLer)
  // The expenses being judged are joined to those read from the database, so the evaluation also
  // has the accounts the caller passed in.
  return avisosDePagamentoPorLimite({
    limites: aLer.limites,
    hoje: hoje(),
    postos,
    categorias,
    faturas,
    despesas: juntarTitulos([despesas, emJulgamento]),
    compras: await t.buscar<Compra>(`${raiz}/compras`, { filtros: [['estado', 'in', COMPRAS_QUE_COMPROMETEM]] }),
    contratos: await deClientes<Contrato>('contratos'),
    nomeDoCliente: await nomes('cliente'),
    nomeDoPosto: await nomes('posto'),
    nomeDoSetor: await nomes('setor'),
  })
}
