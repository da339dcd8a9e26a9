/*
 * Turns a benefit policy into flat pairs of path and JSON text, so that two versions can be
 * compared field by field and the differences told in words. camposMudados finds the paths that
 * differ, and mudancasDaPolitica gives each one a label and a readable before and after.
 * Descriptive texts and the fields that identify a convention are compared apart, by
 * descritivosMudados and mudouAIdentidade, because they are not treated as changes of value.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { PoliticaBeneficio, RegraBeneficio } from '../tipos'

/** Não mudam número nenhum: corrigem-se no lugar, sem versão nova. */
export const DESCRITIVOS = {
  nome: 'nome',
  registro: 'registro',
  sindicatoLaboral: 'sindicato laboral',
  sindicatoPatronal: 'sindicato patronal',
  arredondamentoConfirmado: 'arredondamento confirmado',
  observacoes: 'observações',
} as const

type Descritivo = keyof typeof DESCRITIVOS

/**
 * Top-level keys that camposPlanos skips. The alimentacao list is here because its rules are
 * flattened separately, under paths that carry their id; the descriptive keys have their own
 * comparison.
 */
const FORA_DOS_VALORES = new Set([
  'id',
  'situacao',
  'origem',
  'substitui',
  'substituidaPor',
  'procedencia',
  'historico',
  'alimentacao',
  ...Object.keys(DESCRITIVOS),
])

export const ROTULOS_DOS_CAMPOS: Readonly<Record<string, string>> = {
  instrumento: 'instrumento',
  categoria: 'categoria',
  convencaoId: 'convenção do cadastro',
  uf: 'UF',
  municipios: 'municípios',
  empresaIds: 'empresas',
  vigenteDe: 'início da vigência',
  vigenteAte: 'fim da vigência',
  valorCentavos: 'valor',
  clausula: 'cláusula do valor',
  jornadaMinimaMin: 'jornada mínima',
  jornadaMinimaClausula: 'cláusula da jornada mínima',
  valeExtraAcimaDeMin: 'vale extra acima de',
  valeExtraClausula: 'cláusula do vale extra',
  valeExtraToleranciaMin: 'tolerância do vale extra',
  valeExtraToleranciaClausula: 'cláusula da tolerância',
  refeitorioDoTomador: 'refeitório do tomador',
  refeitorioClausula: 'cláusula do refeitório',
  reservaLiberadaSemVale: 'reserva liberada sem vale',
  reservaLiberadaClausula: 'cláusula da reserva liberada',
  admitidosAPartirDe: 'admitidos a partir de',
  admitidosClausula: 'cláusula da admissão',
  tempoParcialIntegral: 'vale integral no tempo parcial',
  tempoParcialClausula: 'cláusula do tempo parcial',
  valorMaiorClausula: 'cláusula do valor maior',
  'credito.dias': 'dias do crédito',
  'credito.texto': 'prazo do crédito',
  'credito.clausula': 'cláusula do crédito',
  'desconto.modo': 'modo do desconto',
  'desconto.percentual': 'desconto',
  'desconto.aplicadoPct': 'desconto escolhido',
  'desconto.arredondamento': 'arredondamento do desconto',
  'desconto.clausula': 'cláusula do desconto',
  descontoPct: 'desconto',
  base: 'base do desconto',
  arredondamentoTeto: 'arredondamento do teto',
}

const rotuloDe = (campo: string): string => ROTULOS_DOS_CAMPOS[campo] ?? campo
/**
 * Inside vt the clause is called just "clausula", which the table would label as the clause of the
 * value. There it belongs to the discount, hence the detour.
 */
export const rotuloNoVt = (campo: string): string => rotuloDe(campo === 'clausula' ? 'desconto.clausula' : campo)
export const caminhoDaRegra = (id: string): string => `alimentacao[${id}].`

/** Cada valor de dentro, com o caminho até ele; uma lista é um valor só. */
export const folhasDe = (dados: object, prefixo = ''): [caminho: string, valor: unknown][] =>
  Object.entries(dados).flatMap(([campo, valor]) =>
    ehMapa(valor) ? folhasDe(valor, `${prefixo}${campo}.`) : [[prefixo + campo, valor] as [string, unknown]],
  )

/**
 * Accepts a policy whose alimentacao is missing or not a list, giving no rules, and drops entries
 * that are not maps.
 */
export const regrasDe = ({ alimentacao }: PoliticaBeneficio): RegraBeneficio[] =>
  Array.isArray(alimentacao) ? alimentacao.filter(regra => ehMapa(regra)) : []

/**
 * Rules are keyed by id and not by position, so reordering them changes nothing. A 20% discount in
 * rule "vr" becomes the path "alimentacao[vr].desconto.percentual" with the text "20". Two rules
 * with one id would share paths, and the later would win.
 */
export function camposPlanos(politica: PoliticaBeneficio): Record<string, string> {
  const doAlto = Object.entries(politica).filter(([campo]) => !FORA_DOS_VALORES.has(campo))
  // A missing instrumento counts as CCT, so writing that default out is not seen as a change.
  const folhas = [
    ...folhasDe({ ...Object.fromEntries(doAlto), instrumento: politica.instrumento ?? 'CCT' }),
    ...regrasDe(politica).flatMap(({ id, ...regra }) => folhasDe(regra, caminhoDaRegra(id))),
  ]
  // JSON.stringify(undefined) returns no text at all, so undefined is stored as null to keep each
  // value a string.
  return Object.fromEntries(folhas.map(([caminho, valor]) => [caminho, JSON.stringify(valor ?? null)]))
}

export function camposMudados(antes: PoliticaBeneficio, depois: PoliticaBeneficio) {
  const de = camposPlanos(antes)
  const para = camposPlanos(depois)
  // Walks the paths of both sides, so added and removed fields appear too. Absent and null compare
  // as equal, but the returned pair keeps undefined for the absent side, which valorLegivel shows
  // as "(nada)".
  return Object.keys({ ...de, ...para })
    .filter(caminho => (de[caminho] ?? 'null') !== (para[caminho] ?? 'null'))
    .map(caminho => ({ caminho, de: de[caminho], para: para[caminho] }))
}

/**
 * Wrapping and flattening makes a lone text equal to a list with just that text, and makes
 * undefined, false and an empty list equal to each other.
 */
export const descritivosMudados = (antes: PoliticaBeneficio, depois: PoliticaBeneficio): Descritivo[] =>
  (Object.keys(DESCRITIVOS) as Descritivo[]).filter(
    campo => JSON.stringify([antes[campo] || []].flat()) !== JSON.stringify([depois[campo] || []].flat()),
  )

/**
 * Keeps at most two decimals and no trailing zeros: 12.5 gives "12,5" and 20 gives "20".
 */
const comVirgula = (numero: number): string => String(Math.round(numero * 100) / 100).replace('.', ',')

function valorLegivel(campo: string, json: string | undefined): string {
  if (json === undefined) return '(nada)'
  let valor: unknown
  try {
    valor = JSON.parse(json)
  } catch {
    // Text that is not valid JSON is shown as it came, instead of breaking the whole list of
    // changes.
    return json
  }
  if (Array.isArray(valor)) return valor.join(', ') || '(vazio)'
  if (valor === null || valor === '') return '(vazio)'
  if (typeof valor === 'boolean') return valor ? 'sim' : 'não'
  // The unit comes from how the path ends, so a new numeric field needs a matching suffix or it
  // prints as a bare number. For example, 450 under "jornadaMinimaMin" is 450 / 60, shown as
  // "7,5h".
  if (typeof valor === 'number') {
    if (campo.endsWith('valorCentavos')) return formatarCentavos(valor)
    if (campo.endsWith('Min')) return `${comVirgula(valor / 60)}h`
    if (/(percentual|aplicadoPct|descontoPct)$/.test(campo)) return `${comVirgula(valor)}%`
  }
  // The path is tested whole: "vigente" has to open it, while "APartirDe" may close a path inside
  // a rule. When diaBr gives nothing, the raw value is shown.
  return (/^vigente|APartirDe$/.test(campo) && diaBr(valor)) || String(valor)
}

function rotuloDoCaminho(caminho: string, versoes: readonly PoliticaBeneficio[]): string {
  const [, id, daRegra] = /^alimentacao\[(.*)\]\.(.+)$/.exec(caminho) ?? []
  // Looks for a version of the rule that has a name, in the order of the versions received.
  // mudancasDaPolitica puts the newer policy first, so a renamed rule appears under its new name;
  // with no name anywhere, the id is used.
  if (daRegra)
    return `${versoes.flatMap(regrasDe).find(regra => regra.id === id && regra.nome)?.nome ?? id} — ${rotuloDe(daRegra)}`
  // "tratamento.ferias.vt" splits into "ferias" and "vt" and reads as: ausência "ferias" — dá VT.
  const [, motivo, doMotivo] = /^tratamento\.(.+)\.(\w+)$/.exec(caminho) ?? []
  if (doMotivo) return `ausência "${motivo}" — ${doMotivo === 'porque' ? 'porquê' : `dá ${doMotivo.toUpperCase()}`}`
  return caminho.startsWith('vt.') ? `VT — ${rotuloNoVt(caminho.slice(3))}` : rotuloDe(caminho)
}

export const mudancasDaPolitica = (antes: PoliticaBeneficio, depois: PoliticaBeneficio): string[] =>
  camposMudados(antes, depois).map(
    ({ caminho, de, para }) =>
      `${rotuloDoCaminho(caminho, [depois, antes])}: ${valorLegivel(caminho, de)} → ${valorLegivel(caminho, para)}`,
  )

/**
 * What makes a policy the same convention. Each reader normalises before comparing, so the order
 * and repetition of municípios do not count, and a missing instrumento equals CCT. The keys double
 * as the words mudouAIdentidade returns.
 */
const IDENTIDADE: Record<string, (politica: PoliticaBeneficio) => string> = {
  categoria: ({ categoria }) => categoria,
  UF: ({ uf }) => chaveDoNome(uf),
  municípios: ({ municipios }) => [...new Set([municipios ?? []].flat().map(chaveDoNome))].sort().join('|'),
  instrumento: ({ instrumento }) => instrumento ?? 'CCT',
}

export const mudouAIdentidade = (antes: PoliticaBeneficio, depois: PoliticaBeneficio): string[] =>
  Object.entries(IDENTIDADE).flatMap(([nome, ler]) => (ler(antes) === ler(depois) ? [] : nome))
