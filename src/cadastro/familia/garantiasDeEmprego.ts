/*
 * Works out which legal protections from dismissal hold on a given day. Dated facts and accident
 * leaves take separate paths: both add the months set in GARANTIAS_LEGAIS to a starting date, drop
 * what has already ended, and meet in one list sorted from the latest end to the earliest.
 * garantiaDeEmpregoLegal relies on that order to take its first entry as the date when the last
 * protection ends, and builds the warning sentence from it.
 */
import { type Dia, diasEntre, ehDiaIso, somarMeses } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'

interface GarantiaLegal {
  rotulo: string
  /** Quanto dura, a partir do fato. */
  meses: number
  /**
   * Must begin with the article 'a' or 'o', because the warning glues a 'd' in front of it: 'a
   * data do parto' becomes 'da data do parto'.
   */
  contadoDe: string
  base: string
}

export const GARANTIAS_LEGAIS = {
  gestante: {
    rotulo: 'Gestante',
    meses: 5,
    contadoDe: 'a data do parto',
    base: 'ADCT, art. 10, II, "b" — da confirmação da gravidez até cinco meses após o parto.',
  },
  cipa: {
    rotulo: 'CIPA',
    meses: 12,
    contadoDe: 'o fim do mandato',
    base: 'ADCT, art. 10, II, "a", e CLT, art. 165 — do registro da candidatura até um ano após o fim do mandato.',
  },
  sindical: {
    rotulo: 'Dirigente sindical',
    meses: 12,
    contadoDe: 'o fim do mandato',
    base: 'CF, art. 8º, VIII, e CLT, art. 543, § 3º — do registro da candidatura até um ano após o fim do mandato.',
  },
  acidentaria: {
    rotulo: 'Acidente de trabalho',
    meses: 12,
    contadoDe: 'a alta',
    base: 'Lei 8.213/91, art. 118, e Súmula 378 do TST — doze meses após a alta de afastamento de mais de 15 dias.',
  },
} as const satisfies Record<string, GarantiaLegal>

/** As que saem de um fato guardado na ficha. A do acidente de trabalho sai dos afastamentos. */
export const GARANTIAS_DA_FICHA = ['gestante', 'cipa', 'sindical'] as const

/**
 * Drawn from the list above, so a kind added there enters this type too and needs its entry in
 * GARANTIAS_LEGAIS.
 */
export type TipoDeGarantia = (typeof GARANTIAS_DA_FICHA)[number]

export interface FatoDeGarantia {
  tipo: TipoDeGarantia
  /** Vazio enquanto é digitado. */
  em: string
  observacao?: string
}

export interface GarantiaAtiva {
  tipo: keyof typeof GARANTIAS_LEGAIS
  rotulo: string
  ateISO: Dia
  /**
   * Zero on the final day, which still counts as protected.
   */
  diasRestantes: number
  base: string
  observacao?: string
  aviso: string
}

interface TempoAfastado {
  tipo: string
  inicio: Dia
  fim: Dia
}

const SE_DESLIGAR = 'Desligar antes disso gera reintegração ou o pagamento de todo o período que faltava.'

function garantiaAcidentaria(afastamentos: readonly TempoAfastado[], hoje: Dia): GarantiaAtiva[] {
  const { rotulo, meses, base } = GARANTIAS_LEGAIS.acidentaria
  // Both ends of a leave count, hence the + 1: March 1 to March 15 is 14 + 1 = 15 days and does
  // not qualify, while an end on March 16 gives 16 and does. ISO dates sort correctly as text, so
  // the last one is the latest end; with no qualifying leave it is undefined.
  const ateISO = afastamentos
    .filter(({ tipo, inicio, fim }) => tipo === 'acidente' && (diasEntre(inicio, fim) ?? 0) + 1 > 15)
    .map(({ fim }) => somarMeses(fim, meses))
    .sort()
    .at(-1)
  const diasRestantes = diasEntre(hoje, ateISO) ?? -1
  if (!ateISO || diasRestantes < 0) return []
  const aviso = `Garantia de emprego até ${diaBr(ateISO)} — ${meses} meses depois da alta do afastamento por acidente. ${SE_DESLIGAR}`
  return [{ tipo: 'acidentaria', rotulo, ateISO, diasRestantes, base, aviso }]
}

interface FatosNoDia {
  fatos: readonly FatoDeGarantia[]
  afastamentos?: readonly TempoAfastado[]
  hoje: Dia
}

/** As que valem no dia, da que acaba por último para a que acaba primeiro. */
export function garantiasLegaisAtivas({ fatos, afastamentos = [], hoje }: FatosNoDia): GarantiaAtiva[] {
  return fatos
    .flatMap(({ tipo, em, observacao }): GarantiaAtiva[] => {
      // The kind comes from stored data, so one that is not an own key of the table gives null and
      // the fact is skipped instead of failing on a missing entry.
      const garantia = Object.hasOwn(GARANTIAS_LEGAIS, tipo) ? GARANTIAS_LEGAIS[tipo] : null
      // Keeps the day of a longer timestamp: '2025-01-10T08:00' becomes '2025-01-10'. A missing
      // value becomes an empty text and is dropped below.
      const dia = String(em ?? '').slice(0, 10)
      if (!garantia || !ehDiaIso(dia)) return []
      const { rotulo, meses, contadoDe, base } = garantia
      const ateISO = somarMeses(dia, meses)
      // A difference that cannot be computed becomes -1 and is treated as already ended.
      const diasRestantes = diasEntre(hoje, ateISO) ?? -1
      if (diasRestantes < 0) return []
      const aviso = `Garantia de emprego até ${diaBr(ateISO)} — ${meses} meses contados d${contadoDe} (${diaBr(dia)}). ${SE_DESLIGAR}`
      return [{ tipo, rotulo, ateISO, diasRestantes, base, ...(observacao && { observacao }), aviso }]
    })
    .concat(garantiaAcidentaria(afastamentos, hoje))
    .sort((a, b) => b.ateISO.localeCompare(a.ateISO))
}

export function garantiaDeEmpregoLegal(pedido: FatosNoDia) {
  const estabilidades = garantiasLegaisAtivas(pedido)
  // The first entry has the latest end, so this is when the last protection runs out; with none
  // active it is null, and so is the sentence.
  const livreEmISO = estabilidades[0]?.ateISO ?? null
  const frase =
    livreEmISO &&
    `Esta pessoa tem GARANTIA DE EMPREGO (${estabilidades.map(({ rotulo }) => rotulo).join(' e ')}) até ${diaBr(livreEmISO)}. Desligar sem justa causa antes disso gera reintegração ou o pagamento de todo o período que faltava — salários, 13º, férias e FGTS. Confira com o jurídico antes de assinar.`
  return { temEstabilidade: estabilidades.length > 0, estabilidades, livreEmISO, frase }
}
