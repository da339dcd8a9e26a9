import { ehMapa } from '@nuvem/comum/valores'
import { lerValorDigitado } from '@/contador/valores/lerValorDigitado'
import { valorParaDigitar } from '@/contador/valores/textosDoValor'
import { MILHAO } from '@/data/base/tabelaDoMes'
import { type UnidadeDaBase, valorDaBaseEmTexto } from '@/data/base/valores'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comVirgula } from '@/data/texto/numeros'

export type Caminho = readonly (string | number)[]
export interface FolhaDaTabela {
  caminho: Caminho
  valor: unknown
}

const ramosDe = (valor: unknown): [string | number, unknown][] | null =>
  Array.isArray(valor) ? valor.map((item, i) => [i, item]) : ehMapa(valor) ? Object.entries(valor) : null

/** Cada valor da tabela e onde está. Um vazio, como o limite da última faixa, não se digita. */
export const folhasDaTabela = (tabela: unknown, caminho: Caminho = []): FolhaDaTabela[] =>
  ramosDe(tabela)?.flatMap(([nome, valor]) => folhasDaTabela(valor, [...caminho, nome])) ??
  (tabela === null || tabela === undefined ? [] : [{ caminho, valor: tabela }])

export const chaveDoCaminho = (caminho: Caminho): string => caminho.join('.')

const campoDe = (caminho: Caminho): string => String(caminho.findLast(parte => typeof parte === 'string') ?? '')
const ehDinheiro = (caminho: Caminho) => campoDe(caminho).endsWith('_centavos')
/** Guardadas em milionésimos, e digitadas como na norma: "7,5". */
const ehTaxa = (caminho: Caminho) => ['aliquota', 'fator'].includes(campoDe(caminho))

const NOMES: Record<string, string> = {
  faixas: 'faixa',
  ate_centavos: 'até (R$)',
  aliquota: 'alíquota (%)',
  aliquota_nominal: 'alíquota nominal (%)',
  deduzir_centavos: 'deduzir (R$)',
  teto_centavos: 'Teto (R$)',
  cota_centavos: 'Cota (R$)',
  dependente_centavos: 'Dedução por dependente (R$)',
  simplificado_centavos: 'Desconto simplificado (R$)',
  isento_ate_centavos: 'Imposto zerado até (R$)',
  reducao_maxima_centavos: 'Redução máxima (R$)',
  parcela_centavos: 'Parcela da redução (R$)',
  limite_centavos: 'Limite (R$)',
  fator: 'Fator (% do rendimento)',
}

/** "3ª faixa, alíquota (%)". */
export function rotuloDoCaminho(caminho: Caminho): string {
  const partes: string[] = []
  for (const [i, parte] of caminho.entries()) {
    if (typeof parte === 'number') {
      const lista = i > 0 ? partes.pop() : 'linha'
      partes.push(`${parte + 1}ª ${lista}`)
    } else partes.push(NOMES[parte] ?? parte.replaceAll('_', ' '))
  }
  return partes.join(', ')
}

export function textoDaFolha({ caminho, valor }: FolhaDaTabela): string {
  if (typeof valor !== 'number') return valorParaDigitar(valor, 'texto')
  if (ehDinheiro(caminho)) return valorParaDigitar(valor, 'centavos')
  return ehTaxa(caminho) ? valorParaDigitar(valor, 'percentual') : comVirgula(valor)
}

const NUMERO = /^-?\d+(,\d+)?$/
const SO_NUMERO = 'Número, com vírgula nas casas decimais.'

export type ValorDaFolha = { valor: unknown } | { erro: string }

/** O texto digitado, lido pelo tipo do valor que a tabela tem hoje naquele lugar. */
export function lerValorDaTabela(caminho: Caminho, atual: unknown, digitado: string): ValorDaFolha {
  const comUnidade = (unidade: string): ValorDaFolha => {
    const lido = lerValorDigitado(digitado, unidade)
    return lido.ok ? { valor: lido.valor } : { erro: lido.erro }
  }
  const texto = digitado.trim()
  if (typeof atual === 'boolean') return comUnidade('booleano')
  if (typeof atual === 'number') {
    if (ehDinheiro(caminho)) return comUnidade('centavos')
    if (ehTaxa(caminho)) return comUnidade('percentual')
    return NUMERO.test(texto) ? { valor: Number(texto.replace(',', '.')) } : { erro: SO_NUMERO }
  }
  // As alíquotas do Simples guardam-se como a lei as escreve.
  if (typeof atual === 'string' && NUMERO.test(atual) && texto && !NUMERO.test(texto)) return { erro: SO_NUMERO }
  return texto ? { valor: texto.slice(0, 200) } : { erro: 'Preencha.' }
}

const copiar = (
  tabela: unknown,
  folha: (caminho: Caminho, valor: unknown) => unknown,
  caminho: Caminho = [],
): unknown =>
  Array.isArray(tabela)
    ? tabela.map((item, i) => copiar(item, folha, [...caminho, i]))
    : ehMapa(tabela)
      ? Object.fromEntries(
          Object.entries(tabela).map(([nome, item]) => [nome, copiar(item, folha, [...caminho, nome])]),
        )
      : tabela === null
        ? null
        : folha(caminho, tabela)

/** A tabela de hoje com o que se digitou; `erros` traz a recusa de cada campo, pela chave do caminho. */
export function lerTabela(base: unknown, textos: Readonly<Record<string, string>>) {
  const erros: Record<string, string> = {}
  const valor = copiar(base, (caminho, atual) => {
    const lido = lerValorDaTabela(
      caminho,
      atual,
      textos[chaveDoCaminho(caminho)] ?? textoDaFolha({ caminho, valor: atual }),
    )
    if ('valor' in lido) return lido.valor
    erros[chaveDoCaminho(caminho)] = lido.erro
    return atual
  })
  return { valor, erros }
}

interface Faixa {
  ate_centavos: number | null
  aliquota?: unknown
  deduzir_centavos?: unknown
}

const faixasDe = (tabela: unknown): Faixa[] => {
  const lista = Array.isArray(tabela) ? tabela : ehMapa(tabela) ? tabela.faixas : null
  return Array.isArray(lista) && lista.every(faixa => ehMapa(faixa) && 'ate_centavos' in faixa) ? lista : []
}

export const quantasFaixas = (tabela: unknown): number => faixasDe(tabela).length

/** A mesma tabela com outro número de faixas: entram ou saem antes da última, que é a que não tem limite. */
export function comFaixas(tabela: unknown, quantas: number): unknown {
  const faixas = faixasDe(tabela)
  const ultima = faixas.at(-1)
  if (!ultima || quantas < 1 || quantas === faixas.length) return tabela
  const antes = faixas.slice(0, -1)
  const novas = Array.from({ length: quantas - 1 }, (_, i) => antes[i] ?? antes.at(-1) ?? ultima)
  return Array.isArray(tabela) ? [...novas, ultima] : { ...(tabela as object), faixas: [...novas, ultima] }
}

/** O que se digitou na última faixa muda de lugar com ela; o das que saem não volta noutra. */
export function textosNasFaixas(
  textos: Readonly<Record<string, string>>,
  eram: number,
  quantas: number,
): Record<string, string> {
  const pares = Object.entries(textos).flatMap(([chave, texto]) => {
    const [, lista = '', numero, campo] = /^(faixas\.)?(\d+)(\..+)$/.exec(chave) ?? []
    if (numero === undefined) return [[chave, texto]]
    if (Number(numero) === eram - 1) return [[`${lista}${quantas - 1}${campo}`, texto]]
    return Number(numero) < quantas - 1 ? [[chave, texto]] : []
  })
  return Object.fromEntries(pares)
}

const forma = (tabela: unknown): string => JSON.stringify(copiar(tabela, (_, valor) => typeof valor))

/** A conta que lê a tabela espera os mesmos campos: um a menos pararia a folha de todos os clientes. */
export const mesmaForma = (nova: unknown, antiga: unknown): boolean =>
  forma(nova) === forma(comFaixas(antiga, quantasFaixas(nova)))

/** O que nenhuma tabela de faixas pode ter: nasce sempre de um campo por corrigir. */
export function defeitoDaTabela(tabela: unknown): string | null {
  const faixas = faixasDe(tabela)
  const limites = faixas.map(({ ate_centavos }) => ate_centavos ?? Number.POSITIVE_INFINITY)
  const fora = limites.findIndex((ate, i) => i > 0 && ate <= limites[i - 1]!)
  if (fora > 0) return `A ${fora + 1}ª faixa termina antes da anterior. Confira os limites.`
  const aliquotas = faixas.map(({ aliquota }) => Number(aliquota ?? 0))
  const demais = aliquotas.findIndex(aliquota => aliquota > MILHAO)
  if (demais >= 0) return `A alíquota da ${demais + 1}ª faixa passa de 100%.`
  const menor = aliquotas.findIndex((aliquota, i) => i > 0 && aliquota < aliquotas[i - 1]!)
  if (menor > 0) return `A alíquota da ${menor + 1}ª faixa é menor que a da anterior. Confira as vírgulas.`
  const teto = ehMapa(tabela) ? tabela.teto_centavos : undefined
  const ultimo = limites.at(-1)
  return typeof teto === 'number' && ultimo !== undefined && teto !== ultimo
    ? `O teto (${formatarCentavos(teto)}) não é o limite da última faixa (${formatarCentavos(ultimo)}).`
    : null
}

const MUITO = 1.5

/** Os números que ficaram longe dos de antes: quase sempre um zero a mais ou uma vírgula a menos. */
export function longeDosDeAntes(novo: unknown, antes: unknown, unidade: UnidadeDaBase): string[] {
  if (quantasFaixas(novo) !== quantasFaixas(antes)) return []
  const deAntes = new Map(folhasDaTabela(antes).map(folha => [chaveDoCaminho(folha.caminho), folha]))
  return folhasDaTabela(novo).flatMap(folha => {
    const era = deAntes.get(chaveDoCaminho(folha.caminho))
    const de = Number(era?.valor)
    const para = Number(folha.valor)
    if (!era || !(de > 0) || !(para > de * MUITO || para < de / MUITO)) return []
    const emTexto = (uma: FolhaDaTabela) =>
      unidade === 'tabela' ? textoDaFolha(uma) : valorDaBaseEmTexto(uma.valor, unidade)
    const qual = folha.caminho.length ? `${rotuloDoCaminho(folha.caminho)}: era` : 'Era'
    return [`${qual} ${emTexto(era)} e passa a ${emTexto(folha)}. Confira.`]
  })
}

const FOLGA_CENTAVOS = 5

/** O imposto não salta de uma faixa para a outra: onde salta, há uma parcela a deduzir por corrigir. */
export function saltoDaTabela(tabela: unknown): string | null {
  const faixas = faixasDe(tabela)
  const imposto = (base: number, { aliquota, deduzir_centavos }: Faixa) =>
    (base * Number(aliquota)) / MILHAO - Number(deduzir_centavos)
  const i = faixas.findIndex(
    (faixa, n) =>
      n > 0 &&
      Math.abs(imposto(faixas[n - 1]!.ate_centavos!, faixa) - imposto(faixas[n - 1]!.ate_centavos!, faixas[n - 1]!)) >
        FOLGA_CENTAVOS,
  )
  return i > 0
    ? `O imposto dá um salto entre a ${i}ª e a ${i + 1}ª faixa: confira a alíquota e a parcela a deduzir.`
    : null
}
