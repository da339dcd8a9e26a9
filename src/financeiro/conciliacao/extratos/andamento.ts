/*
 * Decides where a stored statement stands in the reconciliation and what the user can do with it.
 * One lookup finds the session that holds the file, and both the action offered and the progress
 * shown start from it, so they agree on which queue is meant. When no session holds the file, the
 * answer falls back to what this page knows from trying to open it, and to the account's open
 * queue that could take it in. The functions are pure: sessions come in as arguments and are not
 * changed.
 */
import { linhasDoArquivo } from '../casar/jaFeitas'
import { chaveDoArquivo } from '../casar/lerOfx'
import { contarLinhas } from '../casar/sessao'
import type { Extrato, SessaoDeConciliacao } from '../casar/tipos'
import type { ExtratoImportado } from '../tipos'
import { type ProgressoDaConciliacao, progressoDaConciliacao } from './progresso'

type Guardado = Pick<ExtratoImportado, 'contaId' | 'hash' | 'nomeArquivo' | 'tamanhoBytes'>
type Sessoes = readonly SessaoDeConciliacao[]

/** O que se sabe, só nesta página, da tentativa de abrir um extrato guardado. */
export type Abertura =
  { estado: 'abrindo' } | { estado: 'falhou'; motivo: string } | { estado: 'tudo-feito'; extrato: Extrato }

/**
 * In 'abrir-do-arquivo', juntaNa is the id of the account's open session that the file would join,
 * or null when there is none.
 */
export type AcaoDoExtratoGuardado =
  | { tipo: 'continuar'; sessaoId: string }
  | { tipo: 'ver'; sessaoId: string; estado: SessaoDeConciliacao['estado']; podeRetomar: boolean }
  | { tipo: 'abrir-do-arquivo'; juntaNa: string | null }

export interface AndamentoDaFila {
  fonte: 'fila'
  progresso: ProgressoDaConciliacao
  estado: SessaoDeConciliacao['estado']
  sessaoId: string
  /**
   * Counts only files still in the queue; excluded ones stay in the session's list with a mark.
   */
  arquivos: number
  atualizadoEm: string
  podeRetomar: boolean
}

export type FonteDoAndamento =
  | AndamentoDaFila
  | { fonte: 'arquivo'; progresso: ProgressoDaConciliacao }
  | { fonte: 'abrindo' }
  | { fonte: 'falhou'; motivo: string }
  | { fonte: 'sem-fila'; juntaNa: string | null }
  /** A leitura das filas falhou, e a dele pode estar no que falta. */
  | { fonte: 'por-saber' }

export const ESTADOS_DA_CONCILIACAO = {
  aberta: 'conciliação salva',
  concluida: 'conciliação concluída',
  encerrada: 'conciliação encerrada',
}

const aberta = ({ estado }: SessaoDeConciliacao) => estado === 'aberta'
/**
 * A closed session can be resumed only while lines are pending: closed with 2 pending gives true,
 * closed with 0 or concluded gives false.
 */
const podeRetomar = ({ estado, pendentes }: SessaoDeConciliacao) => estado === 'encerrada' && pendentes > 0

export const filaAbertaDaConta = (contaId: string, sessoes: Sessoes) =>
  sessoes.find(sessao => sessao.contaId === contaId && aberta(sessao))

/**
 * Matches by account as well as by key, because one file may hold several accounts and be stored
 * once for each. Open sessions sort first, then the latest action: an open '1' comes before a
 * closed '2'. The filter makes a new array, so the sort leaves the caller's list alone. Returns
 * undefined when nothing matches.
 */
function sessaoDoArquivo(guardado: Guardado, sessoes: Sessoes): SessaoDeConciliacao | undefined {
  const chave = chaveDoArquivo(guardado)
  // O arquivo excluído e importado de novo não é mais da fila de que saiu.
  return sessoes
    .filter(
      ({ contaId, arquivos }) => contaId === guardado.contaId && arquivos.some(um => um.hash === chave && !um.excluido),
    )
    .sort((a, b) => Number(aberta(b)) - Number(aberta(a)) || b.ultimaAcaoEm.localeCompare(a.ultimaAcaoEm))[0]
}

export function acaoDoExtratoGuardado(guardado: Guardado, sessoes: Sessoes): AcaoDoExtratoGuardado {
  const sessao = sessaoDoArquivo(guardado, sessoes)
  // No queue holds the file, so it has to be opened from storage.
  if (!sessao) return { tipo: 'abrir-do-arquivo', juntaNa: filaAbertaDaConta(guardado.contaId, sessoes)?.id ?? null }
  if (aberta(sessao)) return { tipo: 'continuar', sessaoId: sessao.id }
  return { tipo: 'ver', sessaoId: sessao.id, estado: sessao.estado, podeRetomar: podeRetomar(sessao) }
}

export const andamentoDaFila = (sessao: SessaoDeConciliacao): AndamentoDaFila => ({
  fonte: 'fila',
  progresso: progressoDaConciliacao(sessao),
  estado: sessao.estado,
  sessaoId: sessao.id,
  arquivos: sessao.arquivos.filter(({ excluido }) => !excluido).length,
  atualizadoEm: sessao.ultimaAcaoEm,
  podeRetomar: podeRetomar(sessao),
})

/**
 * Gives a file without a session the same progress measure as a queue, by counting its lines as a
 * session would.
 */
export const progressoDoArquivo = (pedido: Parameters<typeof linhasDoArquivo>[0]): ProgressoDaConciliacao =>
  progressoDaConciliacao(contarLinhas(linhasDoArquivo(pedido)))

/** `conferir` dá o progresso de um arquivo contra os títulos, ou nada enquanto eles não chegaram. */
export function fonteDoAndamento(
  guardado: Guardado,
  sessoes: Sessoes,
  abertura?: Abertura,
  conferir?: (extrato: Extrato) => ProgressoDaConciliacao | null,
): FonteDoAndamento {
  // The order of these checks is the precedence. An attempt still running hides even an existing
  // queue.
  if (abertura?.estado === 'abrindo') return { fonte: 'abrindo' }
  const sessao = sessaoDoArquivo(guardado, sessoes)
  // A saved queue outranks a failed attempt, since the work can go on without reading the file
  // again.
  if (sessao) return andamentoDaFila(sessao)
  if (abertura?.estado === 'falhou') return { fonte: 'falhou', motivo: abertura.motivo }
  // Only 'tudo-feito' or no attempt can remain here, which is why the statement can be read. If
  // conferir is absent or returns null, the file is reported as having no queue.
  const progresso = abertura && conferir?.(abertura.extrato)
  if (progresso) return { fonte: 'arquivo', progresso }
  return { fonte: 'sem-fila', juntaNa: filaAbertaDaConta(guardado.contaId, sessoes)?.id ?? null }
}
