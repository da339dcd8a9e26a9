/*
 * Turns stored values into Portuguese text for labels, sentences and input fields, and builds on
 * that text to group system readings and to warn about values outside a range. The value's runtime
 * type picks the branch first and the unit then refines it, with valorEmTexto as the shared core.
 * Nothing here throws on an unexpected shape by design of the branches: it falls back to a dash, a
 * generic word or empty text.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comVirgula, taxaEmTexto } from '@/data/texto/numeros'
import type { LeituraDoSistema } from './tipos'

export const nomesDosCodigos: Readonly<Record<string, string | undefined>> = {
  simples: 'Simples Nacional',
  presumido: 'Lucro Presumido',
  real: 'Lucro Real',
  mei: 'MEI',
  'I-III': 'Anexos I a III',
  IV: 'Anexo IV',
  arredondar_o_total: 'Arredondar o total',
  truncar_por_contribuicao: 'Truncar cada contribuição',
  metade_para_cima_por_contribuicao: 'Arredondar cada contribuição (metade para cima)',
  metade_para_o_par_por_contribuicao: 'Arredondar cada contribuição (metade para o par)',
}

const PALAVRAS_DAS_UNIDADES: Record<string, string | undefined> = {
  percentual: '%',
  pontos_percentuais: 'pontos percentuais',
  multiplicador: 'número',
  centavos: 'R$',
  dias_corridos: 'dias corridos',
  dias_uteis: 'dias úteis',
  dia_do_mes: 'dia do mês',
  competencia: 'mês/ano',
  fracao: 'fração, como 1/12',
}

/**
 * A closed list of options, or a unit with nothing to show, gives plain "Valor". A unit without an
 * entry appears under its raw name.
 */
export const rotuloDoValor = (unidade: string, valores?: readonly string[] | null): string =>
  valores?.length || ['booleano', 'codigo', 'texto'].includes(unidade)
    ? 'Valor'
    : `Valor (${PALAVRAS_DAS_UNIDADES[unidade] ?? unidade})`

const numeroOuTraco = (numero: number) => (Number.isFinite(numero) ? comVirgula(numero) : '—')

/**
 * Returns null instead of a placeholder so each caller picks its own fallback: 'tabela' for
 * display, empty text for typing.
 */
const fracaoEmTexto = (valor: unknown, unidade: string): string | null =>
  unidade === 'fracao' && ehMapa(valor) && Number.isInteger(valor.numerador) && Number.isInteger(valor.denominador)
    ? `${valor.numerador}/${valor.denominador}`
    : null

function numeroEmTexto(numero: number, unidade: string): string {
  // Unit formatting applies to safe integers only; 2.5 in centavos skips the currency format and
  // comes out as a plain number with a comma.
  if (!Number.isSafeInteger(numero)) return numeroOuTraco(numero)
  if (unidade === 'percentual' || unidade === 'pontos_percentuais') return taxaEmTexto(numero)
  if (unidade === 'centavos') return formatarCentavos(numero)
  // Multipliers are stored in millionths: 1500000 is shown as 1.5, with a decimal comma.
  return numeroOuTraco(unidade === 'multiplicador' ? numero / 1_000_000 : numero)
}

export function valorEmTexto(valor: unknown, unidade: string): string {
  if (typeof valor === 'boolean') return valor ? 'Sim' : 'Não'
  if (typeof valor === 'number') return numeroEmTexto(valor, unidade)
  // An ISO day such as 2024-03-05 becomes 05/03/2024; text that does not match the pattern stays
  // as it is, and empty text becomes a dash.
  if (typeof valor === 'string')
    return (unidade === 'data' ? valor.replace(/^(\d{4})-(\d{2})-(\d{2})$/, '$3/$2/$1') : valor) || '—'
  if (Array.isArray(valor)) return quantidadeComNome(valor.length, 'linha', 'linhas')
  return ehMapa(valor) ? (fracaoEmTexto(valor, unidade) ?? 'tabela') : '—'
}

/** Para uma frase: o código pelo nome, e o vazio pelo que ele quer dizer. */
export const valorPorExtenso = (valor: unknown, unidade: string): string =>
  valor === null
    ? 'vale a lei'
    : (typeof valor === 'string' && Object.hasOwn(nomesDosCodigos, valor) && nomesDosCodigos[valor]) ||
      valorEmTexto(valor, unidade)

/** O inverso de `lerValorDigitado`. */
export function valorParaDigitar(valor: unknown, unidade: string): string {
  if (typeof valor === 'boolean') return valor ? 'sim' : 'não'
  // Dates stay in ISO form here, unlike in valorEmTexto.
  if (typeof valor === 'string') return valor
  // Strips the currency prefix or the percent suffix, leaving only what a person would type. \s
  // also matches the non-breaking space that currency formatting can put after R$.
  if (Number.isSafeInteger(valor)) return valorEmTexto(valor, unidade).replace(/^R\$\s|%$/g, '')
  return fracaoEmTexto(valor, unidade) ?? ''
}

export interface ValorEncontrado {
  valor: unknown
  texto: string
  onde: string[]
}

export function valoresEncontrados(
  leituras: readonly Partial<LeituraDoSistema>[],
  unidade: string,
  valores?: readonly string[] | null,
): ValorEncontrado[] {
  const achados = new Map<string, ValorEncontrado>()
  for (const { legivel, valorNaBase: valor, rotulo } of leituras) {
    // Zero, false and empty text still count as readings; only null and undefined are dropped.
    if (legivel !== true || valor === null || valor === undefined) continue
    if (valores?.length && !valores.includes(String(valor))) continue
    // The JSON text is the key, so equal tables from different places share one entry while the
    // number 1 and the text "1" stay apart.
    const achado = achados.get(JSON.stringify(valor)) ?? { valor, texto: valorEmTexto(valor, unidade), onde: [] }
    // Readings without a label share one generic place, which the check below lists once per
    // value.
    const onde = rotulo?.trim() || 'um lugar do sistema'
    if (!achado.onde.includes(onde)) achado.onde.push(onde)
    achados.set(JSON.stringify(valor), achado)
  }
  return [...achados.values()]
}

export type FaixaDaBase = { min: number | null; max: number | null }

export function foraDaFaixaDaBase(
  valor: unknown,
  faixa: FaixaDaBase | null | undefined,
  unidade: string,
  dia: string,
  fonteAConfirmar = false,
): string | null {
  if (!faixa || typeof valor !== 'number' || !Number.isFinite(valor)) return null
  const { min, max } = faixa
  // Both limits are inclusive and a null one is open: with 100 to 500, 500 passes and 501 is above
  // the maximum.
  const lado = min !== null && valor < min ? 'Abaixo do mínimo' : max !== null && valor > max && 'Acima do máximo'
  if (!lado) return null
  // The null side is dropped, so a range with only a maximum reads "até" and that limit, and one
  // with only a minimum shows the minimum alone.
  const limites = [min, max].flatMap(limite => (limite === null ? [] : valorEmTexto(limite, unidade))).join(' a ')
  const quando = ehDiaIso(dia) ? diaBr(dia) : dia
  const ressalva = fonteAConfirmar ? ' A fonte desta faixa ainda está a confirmar.' : ''
  return `${lado} aceito pela Base Fiscal em ${quando} (${min === null ? 'até ' : ''}${limites}) — confira; a publicação recusa.${ressalva}`
}
