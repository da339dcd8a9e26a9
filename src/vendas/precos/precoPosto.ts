/*
 * Turns a post's absence percentages into a headcount, and a supply item into whole centavos. The
 * headcount from coberturaDoPosto stays fractional and can be passed as pessoas to custoDoInsumo,
 * which rounds money after multiplying by people. Both filter optional numbers through positivo,
 * so a missing, negative or non-numeric value counts as zero instead of spreading NaN.
 */
import type { Insumo } from '@/folha/parametros/formacaoDoPreco'

export interface Coberturas {
  feriasPct: number
  absenteismoPct: number
  treinamentoPct: number
  outrosPct?: number
}

export interface CoberturaDoPosto {
  titulares: number
  adicionais: { nome: string; fracao: number; porque: string }[]
  /** Sem arredondar: quem pede decide como. */
  pessoas: number
  explicacao: string
}

const FATORES: readonly [nome: string, campo: keyof Coberturas, porque: string][] = [
  [
    'Férias',
    'feriasPct',
    'Um mês por ano de cada titular precisa de alguém no lugar — e essa pessoa também custa encargo.',
  ],
  [
    'Faltas e atestados',
    'absenteismoPct',
    'O posto não pode ficar vazio: falta coberta é hora extra ou folguista, e as duas custam.',
  ],
  [
    'Reciclagem e treinamento',
    'treinamentoPct',
    'O vigilante é obrigado por lei a reciclar, e sai do posto para isso.',
  ],
  ['Outras ausências', 'outrosPct', 'Licenças, afastamentos e o que a operação medir por conta.'],
]

/** Menos que isto não muda o quadro, e não se explica ao cliente. */
const COBERTURA_QUE_SE_DIZ = 0.05

const EM_CENTESIMOS = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 2 })
export const emPessoas = (numero: number): string => EM_CENTESIMOS.format(numero)
const comDuasCasas = (numero: number) => numero.toFixed(2).replace('.', ',')

export const positivo = (valor: unknown): number => {
  const numero = Number(valor)
  return Number.isFinite(numero) && numero > 0 ? numero : 0
}

export function coberturaDoPosto(titulares: number, coberturas: Coberturas): CoberturaDoPosto {
  // A zero percentage returns an empty array, which flatMap drops, so the explanation doesn't name
  // it.
  const adicionais = FATORES.flatMap(([nome, campo, porque]) => {
    const fracao = positivo(coberturas[campo]) / 100
    return fracao ? { nome, fracao, porque } : []
  })
  // Percentages are added, not compounded: 4.2 titulares with 10% and 5% give 4.2 × 1.15 = 4.83.
  const pessoas = titulares * (1 + adicionais.reduce((soma, { fracao }) => soma + fracao, 0))
  const cobertura = pessoas - titulares
  const nomes = adicionais.map(({ nome }) => nome.toLowerCase()).join(', ')
  const explicacao =
    cobertura < COBERTURA_QUE_SE_DIZ
      ? `${emPessoas(titulares)} pessoa(s) — a escala não exige cobertura adicional.`
      : `${emPessoas(titulares)} titulares para cobrir a escala, mais ${comDuasCasas(cobertura)} de cobertura (${nomes}) = ${comDuasCasas(pessoas)} pessoas.`
  return { titulares, adicionais, pessoas, explicacao }
}

/** Antes de multiplicar pelas pessoas, e sem arredondar. */
function valorMensalDoInsumo(insumo: Insumo): number {
  // A missing or zero quantity counts as one, and so does a fraction below one.
  const quantidade = Math.max(1, positivo(insumo.quantidade))
  const porDia = positivo(insumo.valorDiaCentavos) * positivo(insumo.dias)
  const vidaUtil = positivo(insumo.vidaUtilMeses)
  const compra = vidaUtil ? positivo(insumo.aquisicaoCentavos) / vidaUtil : 0
  // The first non-zero source wins and the others are ignored: daily value × days, then the
  // monthly value, then the purchase spread over its useful life.
  return (porDia || positivo(insumo.mensalCentavos) || compra) * quantidade
}

export interface CustoDoInsumo {
  brutoCentavos: number
  participacaoCentavos: number
  liquidoCentavos: number
}

export function custoDoInsumo(insumo: Insumo, pessoas: number, salarioCentavos: number): CustoDoInsumo {
  const vezes = insumo.por === 'pessoa' ? pessoas : 1
  const brutoCentavos = Math.round(valorMensalDoInsumo(insumo) * vezes)
  const base = insumo.participacaoSobre === 'salario' ? Math.round(salarioCentavos * vezes) : brutoCentavos
  // The cap keeps the net cost from going negative. For two people, 6% of 400,000 is 24,000
  // against a gross of 52,800, leaving 28,800.
  const participacaoCentavos = Math.min(brutoCentavos, Math.round((base * positivo(insumo.participacaoPct)) / 100))
  return { brutoCentavos, participacaoCentavos, liquidoCentavos: brutoCentavos - participacaoCentavos }
}
