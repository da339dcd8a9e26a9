/*
 * Checks a draft item before it is accepted and returns the first problem as a sentence for the
 * user, or null when there is none. `problemaDoItem` looks at the frame (key, unit, scope,
 * dimensions, dates, source) and hands a filled value to `problemaDoValor`, which looks at its
 * content.
 */
import { validarValorDaBase } from '@/data/base/valores'
import { ehDiaIso } from '@/data/calendario/dias'
import { eChaveDeDePara } from '@/data/contador/dePara'
import type { ItemDoRascunho } from '@/data/contador/valorDoContador'
import type { ChaveDoCatalogo } from './chaves'
import { problemasDoDePara } from './dePara'
import { lerValorDigitado } from './lerValorDigitado'
import { foraDaFaixaDaBase, valorParaDigitar } from './textosDoValor'

export function problemaDoValor(valor: unknown, info: ChaveDoCatalogo, dia: string): string | null {
  const { chave, unidade, valores, formato, faixa } = info
  // Account mappings are maps, not typed values, so they have their own check and skip the rest.
  if (eChaveDeDePara(chave)) {
    const problemas = problemasDoDePara(valor)
    return problemas.length ? `${problemas.join('; ')}.` : null
  }
  const foraDaFaixa = foraDaFaixaDaBase(valor, faixa, unidade, dia)
  if (foraDaFaixa) return foraDaFaixa
  // The value is turned back into what a person would type and read again, so a value that did not
  // come from the form meets the same reading rules.
  const lido = lerValorDigitado(valorParaDigitar(valor, unidade), unidade)
  if (!lido.ok) return lido.erro
  const defeito = validarValorDaBase(valor, unidade)
  if (defeito) return `O valor ${defeito}.`
  if (valores?.length && !valores.includes(String(valor))) return 'Escolha um dos valores da lista.'
  if (!formato || new RegExp(formato).test(String(valor))) return null
  // Recognises just the digits-only pattern: `^[0-9]{7}$` yields "Digite os 7 números…", and other
  // formats get the general sentence.
  const digitos = /^\^\[0-9\]\{(\d+)\}\$$/.exec(formato)?.[1]
  return digitos
    ? `Digite os ${digitos} números, sem pontos nem traços.`
    : 'O valor não está no formato desta informação.'
}

/** O valor vazio passa: no rascunho ele pode ficar a escolher, e quem o recusa é a publicação. */
export function problemaDoItem(item: ItemDoRascunho, info: ChaveDoCatalogo | undefined): string | null {
  const { escopo, vigencia, valor, fonte } = item
  if (!info?.escopos.length) return 'Esta informação não é publicada pelo contador.'
  if (item.unidade !== info.unidade) return 'A unidade não é a desta informação.'
  // A company-wide item must point at the very company it belongs to.
  if (!info.escopos.includes(escopo.tipo) || (escopo.tipo === 'cnpj' && escopo.id !== item.empresaId))
    return 'Esta informação não se publica para este alcance.'
  // Compares the names of the dimensions, sorted so that order does not matter; their values are
  // not looked at here.
  if (Object.keys(item.dimensoes).sort().join() !== [...(info.dimensoes ?? [])].sort().join())
    return 'Diga de que o valor depende, como a informação pede.'
  if (!ehDiaIso(vigencia.inicio) || (vigencia.fim !== null && !ehDiaIso(vigencia.fim)))
    return 'Data que existe no calendário, como 31/12/2026.'
  // A null end means open-ended. Starting and ending on the same day passes.
  if (vigencia.fim && vigencia.fim < vigencia.inicio) return 'O fim da vigência vem antes do começo.'
  if (fonte && !/^https?:\/\/\S+$/i.test(fonte.url)) return 'O endereço da fonte começa com https://.'
  return valor === null ? null : problemaDoValor(valor, info, vigencia.inicio)
}
