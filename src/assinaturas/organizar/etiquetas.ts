/*
 * Holds the rules for a tag: its length limits, its colours with their classes, and the check made
 * before saving. conferirEtiqueta cleans the name first and then judges the cleaned text, so what
 * is compared is also what is returned for storage.
 */
import { normalizarTexto } from '@/data/texto/basico'
import type { CorDaEtiqueta, EtiquetaDeAssinatura } from '../tipos'

export const NOME_DA_ETIQUETA = { minimo: 2, maximo: 40 }
/**
 * The 2 is written out in the sentence, so it has to change together with minimo.
 */
export const NOME_CURTO = 'O nome da etiqueta precisa de 2 letras ou mais.'

/** Na ordem em que se oferecem. */
export const CORES_DA_ETIQUETA: Readonly<Record<CorDaEtiqueta, { rotulo: string; selo: string; amostra: string }>> = {
  cinza: { rotulo: 'Cinza', selo: 'border-slate-300 bg-slate-100 text-slate-800', amostra: 'bg-slate-500' },
  azul: { rotulo: 'Azul', selo: 'border-sky-300 bg-sky-50 text-sky-900', amostra: 'bg-sky-500' },
  verde: { rotulo: 'Verde', selo: 'border-emerald-300 bg-emerald-50 text-emerald-900', amostra: 'bg-emerald-500' },
  amarelo: { rotulo: 'Amarelo', selo: 'border-yellow-400 bg-yellow-50 text-yellow-900', amostra: 'bg-yellow-400' },
  laranja: { rotulo: 'Laranja', selo: 'border-orange-300 bg-orange-50 text-orange-900', amostra: 'bg-orange-500' },
  vermelho: { rotulo: 'Vermelho', selo: 'border-red-300 bg-red-50 text-red-900', amostra: 'bg-red-500' },
  roxo: { rotulo: 'Roxo', selo: 'border-violet-300 bg-violet-50 text-violet-900', amostra: 'bg-violet-500' },
}

/** Uma cor que ninguém conhece aparece cinza. */
export const corDaEtiqueta = (cor: string) => CORES_DA_ETIQUETA[cor as CorDaEtiqueta] ?? CORES_DA_ETIQUETA.cinza

/**
 * Runs of spaces are collapsed and the ends trimmed before the cut, so that extra spaces do not
 * use up the 40 characters: "  Admissão  2 " becomes "Admissão 2".
 */
export const nomeDaEtiqueta = (texto: string): string =>
  texto.replace(/\s+/g, ' ').trim().slice(0, NOME_DA_ETIQUETA.maximo)

/** O nome e a cor como se guardam, ou o que falta acertar. */
export function conferirEtiqueta(
  texto: string,
  cor: CorDaEtiqueta,
  existentes: readonly EtiquetaDeAssinatura[],
  editada: string | null,
): { nome: string; cor: CorDaEtiqueta; erro?: undefined } | { erro: string } {
  const nome = nomeDaEtiqueta(texto)
  if (nome.length < NOME_DA_ETIQUETA.minimo) return { erro: NOME_CURTO }
  const igual = normalizarTexto(nome)
  // Names are compared in normalised form, so "admissao" clashes with "Admissão". The tag being
  // edited is skipped by its id; with editada null, none is skipped.
  return existentes.some(({ id, nome: outro }) => id !== editada && normalizarTexto(outro).trim() === igual)
    ? { erro: `Já existe a etiqueta "${nome}".` }
    : { nome, cor }
}
