import { posicaoAtual } from '@/data/mapa/posicao'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { Escolta } from '../escolta/tipos'
import { type AutorDoEvento, type CamposDoEvento, gravarEventoDeEscolta } from './eventoDeEscolta'

/** O servidor recusou, e a frase já é a que se diz. */
export class RecusadoPeloSistema extends Error {}

export const fraseDoRegistro = (erro: unknown): string =>
  erro instanceof RecusadoPeloSistema ? erro.message : `Não consegui registrar: ${motivoDoErro(erro)}.`

export interface NaEstrada {
  missao: Escolta
  autor: AutorDoEvento
}

interface ComoRegistrar {
  rotulo: string
  /** O que se diz quando o servidor não aceita. */
  recusa: string
  esperaDaPosicaoMs?: number
}

/** Responde se já chegou ao servidor: sem sinal, fica no aparelho e sobe sozinho. */
export async function registrarNaEstrada(
  { missao, autor }: NaEstrada,
  campos: Omit<CamposDoEvento, 'escoltaId'>,
  { rotulo, recusa, esperaDaPosicaoMs }: ComoRegistrar,
): Promise<boolean> {
  const posicao = await posicaoAtual(esperaDaPosicaoMs)
  const evento = { ...campos, ...posicao, escoltaId: missao.id }
  const { sincronizado, rejeitado } = await gravarEventoDeEscolta(evento, missao, autor, { rotulo })
  if (rejeitado) throw new RecusadoPeloSistema(recusa)
  return sincronizado
}
