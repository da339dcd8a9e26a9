import { minutosEntre } from '@/data/mapa/posicao'
import { lerFalha } from '@/sessao/erros/falha'
import type { PessoaNoMapa } from '../tipos'

export const minutosSemNoticia = ({ em }: Pick<PessoaNoMapa, 'em'>, agora: number): number => minutosEntre(em, agora)

export function corDoTempoSemNoticia(minutos: number): string {
  if (minutos <= 5) return '#059669'
  return minutos <= 15 ? '#d97706' : '#dc2626'
}

/** Quem está no posto está onde devia, ainda que o telefone dele se cale. */
export const corDaPessoa = (pessoa: Pick<PessoaNoMapa, 'em' | 'noPosto'>, agora: number): string =>
  corDoTempoSemNoticia(pessoa.noPosto ? 0 : minutosSemNoticia(pessoa, agora))

/** "no posto", "350 m do posto"; "" quando não se sabe. */
export function textoDoLugar({ noPosto, distanciaM }: Pick<PessoaNoMapa, 'noPosto' | 'distanciaM'>): string {
  if (noPosto) return 'no posto'
  if (noPosto !== false || distanciaM === undefined) return ''
  const metros = Math.round(distanciaM)
  return `${metros < 1000 ? `${metros} m` : `${(metros / 1000).toFixed(1)} km`} do posto`
}

export const iniciaisNoMapa = (nome: string): string =>
  nome
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    .map(palavra => palavra.charAt(0))
    .join('')
    .toLocaleUpperCase('pt-BR')

const FALHA_DO_SERVIDOR = /^(internal|unknown|unavailable|deadline)/i
const NAO_MONTEI =
  'Não consegui montar a movimentação agora. Tente de novo em alguns minutos — se continuar, avise a central.'

/** A frase do servidor, quando é para a pessoa; a falha dele mesmo não lhe diz nada. */
export function falhaDaMovimentacao(erro: unknown): string {
  const { codigo, frase: dita } = lerFalha(erro)
  return !dita || FALHA_DO_SERVIDOR.test(dita) || FALHA_DO_SERVIDOR.test(codigo) ? NAO_MONTEI : dita
}
