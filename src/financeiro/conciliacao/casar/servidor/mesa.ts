/*
 * Gives the reconciliation operations one desk per transaction, with the reads and writes they
 * share for accounts, sessions, batches and activity notes. A session is stored in two places: a
 * header in `conciliacoes` and its lines in `conciliacoes_lotes`. An operation reads both through
 * the desk, works out new lines in memory, and hands the header and the changed batches back to be
 * saved. Saving also keeps the account's pointer to its open session in step. Reads and writes go
 * through the same `t`, under the same `raiz`.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { abrirMesa, type MesaDeAlguem } from '@/data/servidor/mesa'
import { faturaDeEventoComoFatura } from '@/eventos/faturas/faturaDeEventoComoFatura'
import type { DiariaDeEvento, FaturaDeEvento, RemessaDeEvento } from '@/eventos/tiposDaNoite'
import type { Fatura } from '@/faturamento/tipos'
import { conferirLimites } from '@/sessao/servidor/limites'
import { type ContaFinanceira, ehCaixa } from '../../../contas/tipos'
import type { AcaoDoExtrato, OndeFoiAAtividade } from '../../extratos/atividades'
import { mesesEmVolta } from '../carimbos'
import { ONDE_ESTA_A_REMESSA, pixDasRemessas } from '../pixDasRemessas'
import { RecusaDaConciliacao, recusarSe } from '../recusa'
import { idDoLote, loteParaGravar } from '../sessao'
import type { Ato, LoteDaConciliacao, SessaoDeConciliacao, Titulos } from '../tipos'

/** Uma tentativa da transação: se algo lido aqui mudar antes do commit, tudo roda de novo. */
export interface MesaDaConciliacao extends MesaDeAlguem {
  contexto: Contexto
  /**
   * One author and one instant for the whole transaction, so stamps taken from it by different
   * steps agree with each other.
   */
  ato: Ato
}

/**
 * The least these helpers need: a caller with no `contexto` or `ato`, such as `reabrirLinhasDe`,
 * can use them too.
 */
type OndeSeGrava = Pick<MesaDaConciliacao, 't' | 'raiz'>

export function abrirMesaDaConciliacao(t: Transacao, contexto: Contexto): MesaDaConciliacao {
  const mesa = abrirMesa(t, contexto.ator)
  const { nome, uid } = contexto.ator
  return { ...mesa, contexto, ato: { porNome: nome, porUid: uid, em: mesa.agora } }
}

/**
 * The account has to be read first, because the limits are checked against its own company, not
 * against anything the request says.
 */
export async function lerConta({ t, raiz, contexto }: MesaDaConciliacao, contaId: string): Promise<ContaFinanceira> {
  const conta = await t.ler<ContaFinanceira>(`${raiz}/contas_financeiras/${contaId}`)
  if (!conta) throw new RecusaDaConciliacao('Não achei a conta deste extrato — confira em Contas & Saldos.')
  await conferirLimites(contexto, { empresa: conta.empresaId })
  recusarSe(ehCaixa(conta) && 'Um caixa em dinheiro não tem extrato: ele se confere pela contagem.')
  return conta
}

export async function lerSessao(mesa: MesaDaConciliacao, sessaoId: string) {
  const cabecalho = await mesa.t.ler<SessaoDeConciliacao>(`${mesa.raiz}/conciliacoes/${sessaoId}`)
  if (!cabecalho) throw new RecusaDaConciliacao('Esta conciliação não existe mais.')
  return { cabecalho, conta: await lerConta(mesa, cabecalho.contaId) }
}

export async function lerLote({ t, raiz }: OndeSeGrava, sessaoId: string, loteId: string) {
  const lote = await t.ler<LoteDaConciliacao>(`${raiz}/conciliacoes_lotes/${loteId}`)
  // The batch id can come straight from a request, as in `curar`. A batch of another session
  // therefore reads as null, the same as one that does not exist.
  return lote?.sessaoId === sessaoId ? lote : null
}

export async function lerLotes(mesa: OndeSeGrava, { id, qtdLotes }: SessaoDeConciliacao): Promise<LoteDaConciliacao[]> {
  // Batch ids are derived from the session id and a position: with `qtdLotes` 3, positions 0, 1
  // and 2 are read. Batches not found are dropped, so the result may be shorter than `qtdLotes`.
  const lotes = await Promise.all(Array.from({ length: qtdLotes }, (_, n) => lerLote(mesa, id, idDoLote(id, n))))
  return lotes.filter(lote => lote !== null)
}

export interface FilaLida {
  cabecalho: SessaoDeConciliacao
  lotes: LoteDaConciliacao[]
}

export async function lerSessaoAberta(
  mesa: MesaDaConciliacao,
  { id, conciliacaoAbertaId }: ContaFinanceira,
): Promise<FilaLida | null> {
  if (!conciliacaoAbertaId) return null
  const cabecalho = await mesa.t.ler<SessaoDeConciliacao>(`${mesa.raiz}/conciliacoes/${conciliacaoAbertaId}`)
  // The account's pointer is not enough by itself: the header must exist, still be open and belong
  // to this same account.
  if (cabecalho?.estado !== 'aberta' || cabecalho.contaId !== id) return null
  return { cabecalho, lotes: await lerLotes(mesa, cabecalho) }
}

/** Desfazer numa conciliação concluída a reabre: a conta pode ter outras filas, além da que aponta. */
export async function lerOutrasFilas(
  mesa: MesaDaConciliacao,
  conta: ContaFinanceira,
  serve: (sessao: SessaoDeConciliacao) => boolean,
): Promise<FilaLida[]> {
  const filtros = [['contaId', '==', conta.id]] as ['contaId', '==', string][]
  const daConta = await mesa.t.buscar<SessaoDeConciliacao>(`${mesa.raiz}/conciliacoes`, { filtros })
  // The session the account points to is left out because `lerSessaoAberta` reads that one;
  // reading both would bring its lines twice.
  const outras = daConta.filter(sessao => sessao.id !== conta.conciliacaoAbertaId && serve(sessao))
  return Promise.all(outras.map(async cabecalho => ({ cabecalho, lotes: await lerLotes(mesa, cabecalho) })))
}

export async function lerPix(t: Transacao, raiz: string, remessas: readonly RemessaDeEvento[]): Promise<Despesa[]> {
  if (!remessas.length) return []
  const ids = remessas.map(({ id }) => id)
  const buscar = (campo: (typeof ONDE_ESTA_A_REMESSA)[number]) =>
    t.buscar<DiariaDeEvento>(`${raiz}/eventos_diarias`, { filtros: [[campo, 'in', ids]] })
  const diarias = (await Promise.all(ONDE_ESTA_A_REMESSA.map(buscar))).flat()
  return pixDasRemessas(remessas, diarias, await t.buscar<Empresa>(`${raiz}/empresas`))
}

/** Os títulos que alguma linha desses dias carimbou. */
export async function lerCarimbados({ t, raiz }: OndeSeGrava, dias: readonly Dia[]): Promise<Titulos> {
  // Needs at least one day, since the first and last are used without a check. Sorting a copy
  // leaves the caller's list as it was.
  const emOrdem = dias.toSorted()
  const meses = mesesEmVolta(emOrdem[0]!, emOrdem.at(-1)!)
  // The filter is by month, so titles stamped on other days of those months come too; callers
  // narrow them down by account afterwards.
  const buscar = <T>(colecao: string) =>
    t.buscar<T>(`${raiz}/${colecao}`, { filtros: [['mesesConciliados', 'array-contains-any', meses]] })
  // Event invoices take the shape of ordinary ones here, so callers deal with just two lists,
  // invoices and expenses.
  const deEventos = (await buscar<FaturaDeEvento>('eventos_faturas')).map(faturaDeEventoComoFatura)
  return {
    faturas: [...(await buscar<Fatura>('faturas')), ...deEventos],
    despesas: [...(await buscar<Despesa>('despesas')), ...(await lerPix(t, raiz, await buscar('eventos_remessas')))],
  }
}

export function anotarAtividade(
  { t, raiz, ato, contexto }: MesaDaConciliacao,
  acao: AcaoDoExtrato,
  de: OndeFoiAAtividade,
  detalhe: string,
) {
  // The account and file details are copied into the note, so it can be read without looking up
  // the account or the session again.
  const { contaId, empresaId, contaApelido, bancoNome, agencia, contaNumero, nomeArquivo, extratoId } = de
  t.criar(`${raiz}/extratos_atividades/${novoId()}`, {
    acao,
    detalhe,
    contaId,
    empresaId,
    contaApelido,
    bancoNome,
    agencia,
    contaNumero,
    nomeArquivo,
    ...(extratoId && { extratoId }),
    quando: ato.em,
    porUid: ato.porUid,
    porNome: ato.porNome,
    porEmail: contexto.ator.email ?? null,
  })
}

export const anotarNaSessao = (
  mesa: MesaDaConciliacao,
  acao: AcaoDoExtrato,
  sessao: SessaoDeConciliacao,
  detalhe: string,
) => anotarAtividade(mesa, acao, { ...sessao, nomeArquivo: sessao.arquivos.at(-1)?.nome ?? null }, detalhe)

/** A conta aponta para a sessão enquanto ela está aberta, se já não aponta para outra. */
export function salvarSessao(
  { t, raiz }: OndeSeGrava,
  conta: ContaFinanceira,
  cabecalho: SessaoDeConciliacao,
  lotes: readonly LoteDaConciliacao[],
): void {
  const [{ id, ...dados }, atualizadoEm] = [cabecalho, new Date()]
  for (const lote of lotes)
    t.gravar(`${raiz}/conciliacoes_lotes/${lote.id}`, { ...loteParaGravar(lote, cabecalho), atualizadoEm })
  // The order of the spreads matters: a `criadoEm` already in the header wins over the new one,
  // while `atualizadoEm` comes last and replaces the old.
  t.gravar(`${raiz}/conciliacoes/${id}`, { criadoEm: atualizadoEm, ...dados, atualizadoEm })
  const aberta = cabecalho.estado === 'aberta'
  // An open session takes the pointer only if it is free. A session no longer open clears the
  // pointer only if it was its own, so another open session is never unlinked.
  if (aberta ? !conta.conciliacaoAbertaId : conta.conciliacaoAbertaId === id)
    t.atualizar(`${raiz}/contas_financeiras/${conta.id}`, { conciliacaoAbertaId: aberta ? id : null })
}

export const anotarConclusao = (mesa: MesaDaConciliacao, sessao: SessaoDeConciliacao) =>
  anotarNaSessao(mesa, 'concluiu', sessao, 'não sobrou linha pendente')
