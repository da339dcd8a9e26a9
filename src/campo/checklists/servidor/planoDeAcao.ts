/*
 * Turns the failed items of a checklist execution into corrective actions and stores those not
 * there yet. Each item read as 'nao-conforme' becomes one action whose id comes from the execution
 * and the item, and abrirAcoes checks that id inside the caller's transaction before creating it.
 * Since the id is the same on every run, asking again adds only what is missing and leaves
 * existing actions untouched.
 */
import type { Registro, Transacao } from '@nuvem/servidor/banco'
import type { AcaoDoChecklist, EntradaDoHistorico } from '../acoes'
import { type ExecucaoChecklist, type ItemLido, lerExecucao } from '../checklistMotor'
import { MAXIMO_DE_FOTOS_POR_ITEM } from '../limites'

/** De cada item de uma execução só nasce uma correção, por mais vezes que se peça. */
const idDaAcao = (execId: string, itemId: string): string => `${execId}-${itemId.replace(/[^\w-]/g, '')}`

/**
 * One moment and one name, shared by all the actions opened in the same call.
 */
interface Abertura {
  em: string
  porNome: string
}

function novaAcao(
  execucao: Registro<ExecucaoChecklist>,
  item: ItemLido,
  { em, porNome }: Abertura,
): Omit<AcaoDoChecklist, 'id'> {
  const { id, checklistId, checklistNome, data, postoId, postoNome, clienteId, clienteNome } = execucao
  // The history starts with its opening entry, which carries the item's note; later changes append
  // after it.
  const historico: EntradaDoHistorico[] = [{ em, tipo: 'aberta', porNome, texto: item.obs }]
  return {
    execId: id,
    checklistId,
    checklistNome,
    itemId: item.itemId,
    itemNome: item.nome,
    secao: item.secao,
    critico: item.critico,
    postoId: postoId ?? '',
    postoNome: postoNome ?? '',
    clienteId: clienteId ?? '',
    clienteNome: clienteNome ?? '',
    data,
    abertaEm: em,
    abertaPorNome: porNome,
    descricao: item.obs,
    valor: item.valor,
    fotos: item.fotos.slice(0, MAXIMO_DE_FOTOS_POR_ITEM),
    status: 'aberta',
    responsavelUid: '',
    responsavelNome: '',
    prazo: '',
    resolvidaEm: '',
    resolucao: null,
    historico,
  }
}

/** As correções que uma execução pede: uma por item que falhou. */
export const acoesDaExecucao = (execucao: Registro<ExecucaoChecklist>, abertura: Abertura): AcaoDoChecklist[] =>
  lerExecucao(execucao)
    .itens.filter(({ resultado }) => resultado === 'nao-conforme')
    .map(item => ({ id: idDaAcao(execucao.id, item.itemId), ...novaAcao(execucao, item, abertura) }))

/** Abre as correções que ainda faltam a uma execução, e diz quantas. */
export async function abrirAcoes(
  t: Transacao,
  raiz: string,
  execucao: Registro<ExecucaoChecklist>,
  abertura: Abertura,
): Promise<number> {
  let abertas = 0
  for (const { id, ...acao } of acoesDaExecucao(execucao, abertura)) {
    const caminho = `${raiz}/checklists_acoes/${id}` as const
    // An action already stored is skipped whatever its status, so a resolved one is not
    // overwritten. With three failed items and one already opened, the result is 2.
    if (await t.ler(caminho)) continue
    t.criar(caminho, acao)
    abertas++
  }
  return abertas
}
