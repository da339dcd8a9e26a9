/*
 * Suggests what kind of payslip a file holds, with a reason to show the user. It looks at the item
 * descriptions, the vacation dates and the file name, and the first match wins: 13th salary,
 * vacation, monthly salary, then advance, with monthly as the fallback.
 */
import { normalizarTexto } from '@/data/texto/basico'
import type { PlanilhaLida } from './lerRecibos'
import type { TipoDaImportacao } from './tipos'

export interface SugestaoDeTipo {
  tipo: TipoDaImportacao
  porque: string
}

/** Sobre o texto sem acentos nem maiúsculas. "13" sozinho pode ser um dia ou uma quantidade. */
export const DE_DECIMO = /\b13\s?(?:[º°]|o\b|\.?\s*sal)|decimo terceiro|gratificacao natalina/
/**
 * Looser than DE_DECIMO, since a bare 13 is enough. It is tested on the file name and counts only
 * when some description also points to the 13th salary.
 */
const NOME_DE_DECIMO = /\b13\b|\b13o\b|decimo/
const UNICA = /\bunica\b/
const SEGUNDA = /\b2\s?[ªaº°]?\.?\s*parc|segunda parc/
const PRIMEIRA = /\b1\s?[ªaº°]?\.?\s*parc|primeira parc|adiant/
const FERIAS = /ferias/
const ADIANTAMENTO = /adiant|^vale$/
/**
 * Anchored at both ends for the salary itself: "salario base" matches, "salario familia" does not.
 */
const SALARIO = /^salario(?:[\s-]+(?:base|mensal))?$|horas normais|dias trabalhados/

function parcelaDoDecimo(descricoes: readonly string[], pagas: readonly string[], nome: string): SugestaoDeTipo {
  const diz = (forma: RegExp, textos = descricoes) => textos.some(texto => forma.test(texto))
  if (diz(UNICA) || UNICA.test(nome)) return { tipo: 'decimo_unica', porque: 'as verbas são de 13º em parcela única' }
  if (diz(SEGUNDA)) return { tipo: 'decimo2', porque: 'as verbas são de 13º, 2ª parcela' }
  // Como desconto, a primeira parcela aparece é no recibo da segunda.
  if (diz(PRIMEIRA, pagas)) return { tipo: 'decimo1', porque: 'as verbas são de 13º, 1ª parcela (adiantamento)' }
  return { tipo: 'decimo2', porque: 'as verbas são de 13º (confira a parcela)' }
}

export function sugerirTipoDaImportacao({ recibos }: Pick<PlanilhaLida, 'recibos'>, arquivo: string): SugestaoDeTipo {
  const verbas = recibos.flatMap(recibo => recibo.verbas)
  const descricoes = verbas.map(({ descricao }) => normalizarTexto(descricao))
  const com = (forma: RegExp) => descricoes.filter(descricao => forma.test(descricao))
  // With no receipts the thresholds would be zero and 0 >= 0 would suggest the 13th salary. Using
  // 1 lets an empty file fall through to monthly.
  const pessoas = recibos.length || 1
  // An underscore counts as a word character, so \b13\b would not match in "13_salario" without
  // this replacement.
  const nome = normalizarTexto(arquivo.replace(/[_-]+/g, ' '))

  const deDecimo = com(DE_DECIMO)
  // For 10 receipts, 5 matching descriptions are enough; with fewer, at least one is needed plus
  // the file name.
  if (deDecimo.length >= pessoas / 2 || (deDecimo.length && NOME_DE_DECIMO.test(nome))) {
    // Relies on descricoes having one entry per item of verbas, in the same order, to look up the
    // earning by index.
    const pagas = descricoes.filter((descricao, i) => verbas[i]!.provento && DE_DECIMO.test(descricao))
    return parcelaDoDecimo(deDecimo, pagas, nome)
  }
  const comDatas = recibos.filter(({ feriasInicio }) => feriasInicio).length
  // For 10 receipts: 5 with a vacation start, 8 matching descriptions, or the file name alone.
  if (comDatas >= pessoas / 2 || com(FERIAS).length >= pessoas * 0.8 || FERIAS.test(nome)) {
    const porque = comDatas ? 'o arquivo traz o início e o fim das férias' : 'as verbas são de férias'
    return { tipo: 'ferias', porque }
  }
  // A single salary item settles it, so a monthly payslip that also lists an advance is not taken
  // for an advance.
  if (com(SALARIO).length) return { tipo: 'mensal', porque: 'as verbas são do salário do mês' }
  return com(ADIANTAMENTO).length >= pessoas * 0.8
    ? { tipo: 'adiantamento', porque: 'as verbas são de adiantamento (vale)' }
    : { tipo: 'mensal', porque: 'nenhuma verba de 13º, férias ou adiantamento' }
}
