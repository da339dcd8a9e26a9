const UM_INTEIRO_EM_PPM = 1_000_000n

/** Um número guardado (centavos, dias, minutos), arredondado; nulo se não se lê. O que veio de fora pode ser texto: "4500". */
export function inteiroOuNulo(valor: unknown): number | null {
  const numero = typeof valor === 'string' && valor.trim() ? Number(valor) : valor
  // Somar zero tira o sinal de um "-0".
  return typeof numero === 'number' && Number.isFinite(numero) ? Math.round(numero) + 0 : null
}

export const inteiro = (valor: unknown): number => inteiroOuNulo(valor) ?? 0

export const inteiroPositivo = (valor: unknown): number => Math.max(0, inteiro(valor))

export const noIntervalo = (valor: number, min: number, max: number): number => Math.min(max, Math.max(min, valor))

/** Quantos por cento do todo, sem casas; nulo quando não há todo. */
export const porcentagem = (parte: number, todo: number): number | null =>
  todo ? Math.round((parte / todo) * 100) : null

/** Um número como se digita: "2,5"; vazio, se não há nenhum. */
export const comVirgula = (numero: number | string | null | undefined): string => String(numero ?? '').replace('.', ',')

export type DecimalLido = { ok: true; valor: number } | { ok: false; erro: string }

const tipoDoValor = (valor: unknown) => (valor === null ? 'null' : typeof valor)

// Um número pequeno vira texto como "1e-7"; a forma por extenso é a que se confere casa a casa.
const numeroPorExtenso = (valor: number) =>
  String(valor).includes('e')
    ? valor.toLocaleString('en-US', { useGrouping: false, maximumFractionDigits: 20 })
    : `${valor}`

/** Lê um decimal digitado como inteiro com as casas dadas. Nunca arredonda: o que não cabe é recusado. */
export function lerDecimalComCasas(valor: unknown, casas: number): DecimalLido {
  const recusar = (erro: string): DecimalLido => ({ ok: false, erro })
  if (typeof valor !== 'string' && typeof valor !== 'number')
    return recusar(`esperava número, veio ${tipoDoValor(valor)}`)
  if (typeof valor === 'number' && !Number.isFinite(valor)) return recusar(`número inválido (${valor})`)
  const texto = typeof valor === 'number' ? numeroPorExtenso(valor) : valor.trim().replace(',', '.')
  const partes = /^(-?)(\d+)(?:\.(\d+))?$/.exec(texto)
  if (!partes) return recusar(`"${valor}" não é um número decimal`)
  const [, sinal, inteiro = '', decimais = ''] = partes
  if (decimais.length > casas)
    return recusar(
      `"${valor}" tem ${decimais.length} casas decimais; a base guarda ${casas} — recusado (nunca arredonda)`,
    )
  const numero = Number(inteiro + decimais.padEnd(casas, '0'))
  if (!Number.isSafeInteger(numero)) return recusar(`"${valor}" é grande demais`)
  return { ok: true, valor: sinal && numero ? -numero : numero }
}

/** "4,65" vira 46500. Nulo para o que tem sinal, mais de quatro casas ou não é número. */
export function decimal4(valor: unknown): number | null {
  const lido = lerDecimalComCasas(valor, 4)
  return lido.ok && !String(valor).includes('-') ? lido.valor : null
}

const EM_PORCENTAGEM = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 4 })

/** Alíquota em milionésimos escrita como se fala: 46500 é "4,65%". */
export const taxaEmTexto = (ppm: number): string =>
  Number.isFinite(ppm) ? `${EM_PORCENTAGEM.format(ppm / 10_000)}%` : '—'

/** Só com as casas que o número tem, até quatro: 28.8 é "28,8%". */
export const percentualEmTexto = (pct: number): string => taxaEmTexto(pct * 10_000)

export function formatarPercentual(numero: number, casas = 0): string {
  if (!Number.isFinite(numero)) return '—'
  const opcoes = { minimumFractionDigits: casas, maximumFractionDigits: casas }
  return `${numero.toLocaleString('pt-BR', opcoes)}%`
}

export type ModoDeArredondar = 'trunca' | 'metade_para_cima' | 'metade_para_o_par'

/** O inteiro abaixo (ou igual) e o que sobra, que nunca é negativo. */
function dividirParaBaixo(valor: bigint, divisor: bigint): [quociente: bigint, resto: bigint] {
  const resto = ((valor % divisor) + divisor) % divisor
  return [(valor - resto) / divisor, resto]
}

const ARREDONDAR: Record<ModoDeArredondar, (produto: bigint) => bigint> = {
  trunca: produto => produto / UM_INTEIRO_EM_PPM,
  metade_para_cima: produto => dividirParaBaixo(produto + UM_INTEIRO_EM_PPM / 2n, UM_INTEIRO_EM_PPM)[0],
  metade_para_o_par: produto => {
    const [abaixo, resto] = dividirParaBaixo(produto, UM_INTEIRO_EM_PPM)
    const metade = UM_INTEIRO_EM_PPM / 2n
    const sobe = resto > metade || (resto === metade && abaixo % 2n !== 0n)
    return sobe ? abaixo + 1n : abaixo
  },
}

/** A base vezes a alíquota em milionésimos, em centavos inteiros; nulo quando o resultado não é exato. */
export function aplicarAliquota(baseCentavos: number, ppm: number, modo: ModoDeArredondar): number | null {
  if (!Number.isSafeInteger(baseCentavos) || !Number.isSafeInteger(ppm)) return null
  const valor = Number(ARREDONDAR[modo](BigInt(baseCentavos) * BigInt(ppm)))
  return Number.isSafeInteger(valor) ? valor : null
}

const ordemDasChaves = new Intl.Collator('pt-BR')

/**
 * Reparte o total pelos pesos sem perder nem criar centavo: os que sobram vão, um a um, para os maiores restos.
 * Nulo quando não há por quem repartir.
 */
export function repartirProporcional(total: number, pesos: Record<string, number>): Record<string, number> | null {
  const comPeso = Object.entries(pesos).filter(([, peso]) => peso !== 0)
  if (!comPeso.length) return total === 0 ? {} : null
  if (![total, ...comPeso.map(([, peso]) => peso)].every(Number.isSafeInteger)) return null
  const soma = comPeso.reduce((s, [, peso]) => s + BigInt(peso), 0n)
  if (soma === 0n) return null
  const [sinal, divisor] = soma < 0n ? [-1n, -soma] : [1n, soma]
  const partes = comPeso
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([chave, peso]) => {
      const [parte, resto] = dividirParaBaixo(BigInt(total) * BigInt(peso) * sinal, divisor)
      return { chave, parte, resto }
    })
  const repartido = partes.reduce((s, { parte }) => s + parte, 0n)
  const sobra = Number(BigInt(total) - repartido)
  partes.sort(
    (a, b) => Number(b.resto > a.resto) - Number(b.resto < a.resto) || ordemDasChaves.compare(a.chave, b.chave),
  )
  return Object.fromEntries(
    partes
      .map(({ chave, parte }, i): [string, number] => [chave, Number(parte) + (i < sobra ? 1 : 0)])
      .filter(([, parte]) => parte !== 0),
  )
}
