import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { camposMudados } from '@nuvem/comum/mudanca'
import { linhaDaColecao } from '@/sessao/permissoes/colecoes'
import { ignoradoNaComparacao } from './campos'

export function ehAuditada(colecao: string, role: string | null | undefined, acao: string): boolean {
  const trilha = linhaDaColecao(colecao)?.trilha
  if (trilha === 'nunca' || colecao.startsWith('chaves_')) return false
  // O coração do aparelho bate a cada poucos minutos; parear e remover continuam na trilha.
  if (colecao === 'aparelhos' && acao === 'alteracao') return false
  return !(role === 'Dispositivo' && trilha === 'so-de-pessoas')
}

export const contadaSempre = (colecao: string): boolean => linhaDaColecao(colecao)?.trilha === 'sempre'
export const contaSeEm = (colecao: string): string | undefined => linhaDaColecao(colecao)?.contaSeEm

/** O que some nunca se cala: já não está lá para se ver. */
export function podeCalar(colecao: string, mudanca: MudancaDeDocumento): boolean {
  const campos = linhaDaColecao(colecao)?.podeCalar
  if (!campos || !mudanca.depois) return false
  return campos === true || camposMudados(mudanca).every(c => campos.includes(c) || ignoradoNaComparacao(c))
}

export const metadeDe = (colecao: string): string | undefined => linhaDaColecao(colecao)?.metadeDe

/** As versões guardadas de um painel: cada uma já se contou quando era o painel. */
const COPIAS: ReadonlySet<string> = new Set(['config/painel_versoes'])
export const repeteOQueJaSeContou = (colecao: string, id: string): boolean => COPIAS.has(`${colecao}/${id}`)

/** Um gasto lançado que alguém apaga: a entrada é o que resta para dizer de quanto era. */
const COM_O_QUE_DIZIAM: ReadonlySet<string> = new Set(['abastecimentos'])
export const guardaOQueDizia = (colecao: string): boolean => COM_O_QUE_DIZIAM.has(colecao)
