import { palavras } from '@/data/texto/basico'
import type { LinhaPrevista } from '../tipos'

/** A chave de um cargo ou de uma função: acento, caixa, pontuação e o que vem entre parênteses não contam. */
export const funcaoNormalizada = (texto: string | null | undefined): string =>
  palavras(texto?.replace(/\([^)]*\)/g, ' ')).join(' ') || palavras(texto).join(' ')

/** Se a linha conta quem tem o cargo desta chave: pela própria função ou por uma das equivalentes. */
export const linhaCobreFuncao = (linha: Pick<LinhaPrevista, 'funcao' | 'contaTambem'>, chave: string): boolean =>
  !!chave && [linha.funcao, ...(linha.contaTambem ?? [])].some(funcao => funcaoNormalizada(funcao) === chave)
