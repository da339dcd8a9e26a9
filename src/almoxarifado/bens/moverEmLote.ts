/*
 * Moves several goods with one action: first it separates those that may move from those that may
 * not, then it writes one event for each, and finally it sums up what was done. A line per good
 * carries its condition, its last error and the person who had it when it was listed, and travels
 * from the list to the write and back through aoAndar. A failed good stays out of the result, so
 * the caller can retry it and join both results into one term.
 */
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ativo } from '../tipos'
import type { ConfirmacaoFacial, ProvaDoMomento } from '../tiposDoMaterial'
import { type AcaoDoBem, type Alvo, eventoDaAcao, type FormularioDaAcao, motivoDaRecusaDaAcao } from './acoes'
import type { AutorDoEvento, DadosDoEvento } from './montarEvento'
import { MUDOU_ENTRETANTO } from './ondeEstaOBem'

export type AcaoDoLote = Extract<AcaoDoBem, 'entregar' | 'devolver' | 'transferir' | 'recolher'>
export const ACOES_DO_LOTE: readonly AcaoDoLote[] = ['entregar', 'devolver', 'transferir', 'recolher']

export interface LinhaDoLote {
  ativoId: string
  /** A pessoa que o tinha ao entrar na lista. */
  comQuem: string | null
  condicao: string
  gravado: boolean
  erro: string | null
}

/**
 * Null for a post, for the warehouse, and also for a person without an id.
 */
const pessoaCom = ({ posseTipo, posseId }: Pick<Ativo, 'posseTipo' | 'posseId'>): string | null =>
  (posseTipo === 'pessoa' && posseId) || null

/**
 * The holder is noted now because repartirLote compares it later with the current one.
 */
export const linhaDoLote = (ativo: Pick<Ativo, 'id' | 'posseTipo' | 'posseId'>): LinhaDoLote => ({
  ativoId: ativo.id,
  comQuem: pessoaCom(ativo),
  condicao: 'bom',
  gravado: false,
  erro: null,
})

/** Só quem recebe e quem devolve diz em que estado o bem está. */
export const pedeCondicao = (acao: AcaoDoLote): boolean => acao === 'entregar' || acao === 'devolver'

export interface BensDoLote {
  podem: Ativo[]
  /** Por que cada um dos outros não pode. */
  recusas: Map<string, string>
}

/** Os que a ação pode mover, e por que não os outros. */
export function repartirLote(
  ativos: readonly Ativo[],
  acao: AcaoDoLote,
  alvo: Alvo | null,
  linhas: readonly LinhaDoLote[] = [],
): BensDoLote {
  // Goods without a line give undefined here, so the change of holder is simply not checked for
  // them.
  const tinham = new Map(linhas.map(({ ativoId, comQuem }) => [ativoId, comQuem]))
  /** Quem o devolve é quem o tinha: a devolução fecharia o termo de quem o recebeu entretanto. */
  const passouAOutro = (ativo: Ativo) => {
    const [tinha, tem] = [tinham.get(ativo.id), pessoaCom(ativo)]
    // Both sides must be known people. If the good was with ana and is now with bia, the return is
    // refused; if either is null, the decision is left to motivoDaRecusaDaAcao.
    return acao === 'devolver' && !!tinha && !!tem && tinha !== tem
  }
  const recusas = new Map(
    ativos.flatMap(ativo => {
      // The change of holder is tested first, so its message wins over whatever else the action
      // would say.
      const recusa = passouAOutro(ativo) ? MUDOU_ENTRETANTO : motivoDaRecusaDaAcao(ativo, acao, alvo)
      return recusa ? [[ativo.id, recusa] as const] : []
    }),
  )
  return { podem: ativos.filter(({ id }) => !recusas.has(id)), recusas }
}

export interface TermoDoLote<Passo> {
  /**
   * Each good is kept as it was before the move.
   */
  itens: { ativo: Ativo; condicao: string }[]
  pessoaId: string
  pessoaNome: string
  posto: string | null
  observacao: string | null
  assinatura: string | null
  confirmacao: Passo | null
}

export interface ResultadoDoLote<Passo> {
  quantos: number
  op: AcaoDoLote
  ids: string[]
  /** Só depois de uma entrega. */
  termo: TermoDoLote<Passo> | null
}

export interface LoteParaGravar<Passo> {
  acao: AcaoDoLote
  linhas: readonly LinhaDoLote[]
  podem: readonly Ativo[]
  formulario: Omit<FormularioDaAcao, 'condicao' | 'motivo'>
  passo: Passo | null
  prova: Pick<ProvaDoMomento, 'confirmacaoFacial' | 'fotoComprovacao'>
  autor: AutorDoEvento
  loteId: string
  /**
   * Must reject when the write fails: that is the only way gravarLote learns of it, as the
   * resolved value is ignored.
   */
  gravar: (ativo: Ativo, dados: DadosDoEvento, autor: AutorDoEvento) => Promise<unknown>
  /** A cada bem, com a linha dele como ficou. */
  aoAndar: (linha: LinhaDoLote) => void
}

/**
 * Needs at least one item, since it reads the first without checking; gravarLote returns earlier
 * when nothing moved.
 */
function termoDoLote<Passo>(
  { acao, formulario, passo }: LoteParaGravar<Passo>,
  itens: TermoDoLote<Passo>['itens'],
): TermoDoLote<Passo> | null {
  const { pessoa, observacao, assinatura } = formulario
  if (acao !== 'entregar' || !pessoa) return null
  // The post comes from the first good that was moved. If that one was not at a post, posto is
  // null even when later ones were.
  const { posseTipo, posseNome } = itens[0]!.ativo
  return {
    itens,
    pessoaId: pessoa.id,
    pessoaNome: pessoa.nome,
    posto: (posseTipo === 'posto' && posseNome) || null,
    observacao: observacao?.trim() || null,
    assinatura: assinatura || null,
    confirmacao: passo,
  }
}

/** Um a um e na ordem da lista. Os que falham não param os outros. */
export async function gravarLote<Passo extends { confirmacao?: ConfirmacaoFacial }>(
  lote: LoteParaGravar<Passo>,
): Promise<{ resultado: ResultadoDoLote<Passo> | null; falhas: number }> {
  const { acao, linhas, podem, formulario, passo, prova, autor, loteId, gravar, aoAndar } = lote
  const movidos: TermoDoLote<Passo>['itens'] = []
  let falhas = 0
  // The face counts as a signature only in a handover, only without a drawn signature, and only
  // when the check says confere.
  const peloRosto = acao === 'entregar' && !formulario.assinatura && passo?.confirmacao?.resultado === 'confere'
  for (const ativo of podem) {
    const linha = linhas.find(({ ativoId }) => ativoId === ativo.id)
    // A good with no line is passed over in silence: it counts neither as moved nor as failed.
    if (!linha) continue
    const { condicao } = linha
    try {
      // The condition comes from the line, so each good in the batch can have its own.
      const { evento, erro } = eventoDaAcao(acao, ativo, { ...formulario, condicao })
      // A refusal is thrown to share the path of a failed write: counted, reported on the line,
      // and the loop goes on.
      if (!evento) throw new Error(erro)
      // Awaited inside the loop, so the next good starts only when this one has finished. The
      // shared loteId ties the events together.
      await gravar(ativo, { ...evento, ...prova, ...(peloRosto && { assinadoPeloRosto: true }), loteId }, autor)
      movidos.push({ ativo, condicao })
      aoAndar({ ...linha, gravado: true, erro: null })
    } catch (erro) {
      falhas++
      // The line keeps gravado as it was and gains the message, which is what the list shows for a
      // retry.
      aoAndar({ ...linha, erro: mensagemDeErro(erro, 'gravar este bem') })
    }
  }
  // Null tells the caller that nothing was written, and keeps termoDoLote from getting an empty
  // list.
  if (!movidos.length) return { resultado: null, falhas }
  const ids = movidos.map(({ ativo }) => ativo.id)
  return { resultado: { quantos: ids.length, op: acao, ids, termo: termoDoLote(lote, movidos) }, falhas }
}

/** Quem grava de novo os que falharam ainda imprime, no mesmo termo, os que já tinham ido. */
export function juntarAoFeito<Passo>(
  antes: ResultadoDoLote<Passo> | null,
  novo: ResultadoDoLote<Passo>,
): ResultadoDoLote<Passo> {
  // Joins only terms for the same person. Actions other than a handover have no term, so their
  // earlier result is dropped and the new one returned alone.
  if (!antes?.termo || antes.termo.pessoaId !== novo.termo?.pessoaId) return novo
  const ids = [...antes.ids, ...novo.ids]
  // With four goods before and one now, quantos is 5. The post stays that of the first attempt, as
  // does the order of the items.
  return {
    ...novo,
    ids,
    quantos: ids.length,
    termo: { ...novo.termo, posto: antes.termo.posto, itens: [...antes.termo.itens, ...novo.termo.itens] },
  }
}

/**
 * Null for zero, so the caller can show nothing.
 */
export const fraseDasFalhas = (falhas: number): string | null => {
  if (!falhas) return null
  return falhas === 1
    ? '1 bem não foi gravado. Está na lista com o motivo; tente de novo.'
    : `${falhas} bens não foram gravados. Estão na lista com o motivo; tente de novo.`
}
