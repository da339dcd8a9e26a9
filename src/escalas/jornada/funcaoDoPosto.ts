import { paraComparar } from '@/data/texto/basico'
import type { LinhaPrevista } from '../tipos'

/** Depois do último ")" nada se procura: milhares de "(" por fechar prenderiam o servidor. */
function semParenteses(texto: string): string {
  const fim = texto.lastIndexOf(')') + 1
  return texto.slice(0, fim).replace(/\([^)]*\)/g, ' ') + texto.slice(fim)
}

/** A chave de um cargo ou de uma função: acento, caixa, pontuação e o que vem entre parênteses não contam. */
export const funcaoNormalizada = (texto: string | null | undefined): string =>
  paraComparar(semParenteses(texto ?? '')) || paraComparar(texto)

/** Se a linha conta quem tem o cargo desta chave: pela própria função ou por uma das equivalentes. */
export const linhaCobreFuncao = (linha: Pick<LinhaPrevista, 'funcao' | 'contaTambem'>, chave: string): boolean =>
  !!chave && [linha.funcao, ...(linha.contaTambem ?? [])].some(funcao => funcaoNormalizada(funcao) === chave)
