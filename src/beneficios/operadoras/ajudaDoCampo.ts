/*
 * Builds the help texts for an operator's settings field: a full list of sentences and a one-line
 * hint. Both fall back on the same sentence about the default value.
 */
import { comInicialMaiuscula } from '@/data/texto/basico'
import { type CampoDaOperadora, partesDoRotulo } from './campos'
import { OPERADORAS } from './operadoras'
import type { CodigoDaOperadora } from './tipos'

function fraseDoPadrao({ padrao, simNao, opcoes, ajuda }: CampoDaOperadora): string | null {
  if (!padrao) return null
  if (simNao || opcoes) return `Sem escolha, vale o padrão: ${padrao}.`
  // Skipped when the help already states the default, so it is not said twice.
  return ajuda?.includes(`Vazio = ${padrao}`) ? null : `Vazio = ${padrao}.`
}

export function ajudaDoCampo(campo: CampoDaOperadora, layout: CodigoDaOperadora): string[] {
  const { resto } = partesDoRotulo(campo.rotulo)
  const outras = campo.layouts.filter(codigo => codigo !== layout).map(codigo => OPERADORAS[codigo].nome)
  return [
    resto && `${comInicialMaiuscula(resto)}.`,
    campo.ajuda,
    fraseDoPadrao(campo),
    outras.length ? `O mesmo dado vale também para: ${outras.join(', ')}.` : null,
    `No arquivo: ${campo.onde}.`,
  ].flatMap(frase => frase || [])
}

/**
 * Keeps the help's first sentence: "Seis letras. Veja o contrato." becomes "Seis letras.".
 */
export const dicaDoCampo = (campo: CampoDaOperadora): string | null =>
  campo.ajuda?.replace(/\.\s.*/s, '.') ?? fraseDoPadrao(campo)
