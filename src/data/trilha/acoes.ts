/*
 * Pairs each trail action with its label and badge tone; the Record type makes a new AcaoDaTrilha
 * without an entry fail to compile.
 */
import type { Tom } from '../ui/avisos/Selo'
import type { AcaoDaTrilha } from './mudanca'

export const ACOES: Readonly<Record<AcaoDaTrilha, { rotulo: string; tom: Tom }>> = {
  criacao: { rotulo: 'Incluiu', tom: 'ok' },
  alteracao: { rotulo: 'Alterou', tom: 'info' },
  exclusao: { rotulo: 'Excluiu', tom: 'grave' },
}

/** Uma ação que esta versão não conhece aparece como alteração. */
export const acaoDaTrilha = (acao: string) => ACOES[acao as AcaoDaTrilha] ?? ACOES.alteracao
export const rotuloDaAcao = (acao: string): string => acaoDaTrilha(acao).rotulo
