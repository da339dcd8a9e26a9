/*
 * Keeps the history of dashboard arrangements as one list, newest first, inside a single document.
 * Saving reads that list in a transaction, puts the new version in front, trims it by count and by
 * size, and writes it back. Entries without a text date are dropped on reading, so the next save
 * also removes them from the document.
 */
import { bancoDeDados } from '@nuvem/cliente/banco'
import { comoLista } from '@nuvem/comum/valores'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { transacaoMedida } from '@/data/leituras/transacao'
import type { MontagemDoPainel } from '../quadro/tipos'

export interface VersaoDoPainel {
  /** Em ISO. */
  em: string
  por: string
  /** Nulo: o padrão do sistema. */
  arranjo: MontagemDoPainel | null
}

const DOCUMENTO = ['config', 'painel_versoes'] as const
const MAXIMO_DE_VERSOES = 30
/** Um registro guarda até 1 MB. */
const MAXIMO_DE_LETRAS = 800_000

/** Da mais nova à mais antiga. */
const lerVersoes = (dados: { versoes?: unknown } | null | undefined): VersaoDoPainel[] =>
  comoLista(dados?.versoes).filter(
    (versao): versao is VersaoDoPainel => typeof (versao as VersaoDoPainel)?.em === 'string',
  )

function comANova(nova: VersaoDoPainel, guardadas: readonly VersaoDoPainel[]): VersaoDoPainel[] {
  // With 30 already stored, the new one enters and the oldest leaves.
  const versoes = [nova, ...guardadas].slice(0, MAXIMO_DE_VERSOES)
  // Drops from the old end until the text fits. The newest always stays, even if it alone is over
  // the limit.
  while (versoes.length > 1 && JSON.stringify(versoes).length > MAXIMO_DE_LETRAS) versoes.pop()
  return versoes
}

/** Numa transação: de dois Admins que salvam juntos, ficam as duas. */
export const guardarVersao = (nova: VersaoDoPainel): Promise<void> =>
  transacaoMedida(bancoDeDados, async transacao => {
    const documento = docDoAmbiente(...DOCUMENTO)
    const versoes = comANova(nova, lerVersoes((await transacao.get(documento)).data()))
    transacao.set(documento, { versoes }, { merge: true })
  })

export const buscarVersoes = async (): Promise<VersaoDoPainel[]> => lerVersoes(await lerDocumentoAtual(...DOCUMENTO))
