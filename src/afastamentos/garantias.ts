/*
 * Turns facts kept on a person's record into the job guarantees still in force on a given day.
 * Each fact's type picks a rule from the table, the rule's months are added to the fact's date,
 * and what has already ended is dropped. The result carries the end date, the days left and a
 * ready-made warning.
 */
import { type Dia, diasEntre, ehDiaIso, somarMeses } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'

interface GarantiaLegal {
  rotulo: string
  /** Quanto dura, a partir do fato. */
  meses: number
  /**
   * Must begin with its article, because the warning glues a "d" in front: "a data do parto"
   * becomes "da data do parto".
   */
  contadoDe: string
  base: string
}

/** As garantias de emprego que saem de um fato guardado na ficha. A do acidente de trabalho sai das ausências. */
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
} as const satisfies Record<string, GarantiaLegal>

export type TipoDeGarantia = keyof typeof GARANTIAS_LEGAIS

export interface FatoDeGarantia {
  tipo: TipoDeGarantia
  /** Vazio enquanto é digitado. */
  em: string
  observacao?: string
}

export interface GarantiaAtiva {
  tipo: TipoDeGarantia
  rotulo: string
  ateISO: Dia
  /**
   * Never negative: 0 means the guarantee ends today and is still in force.
   */
  diasRestantes: number
  base: string
  observacao?: string
  aviso: string
}

interface FatosNoDia {
  fatos: readonly FatoDeGarantia[]
  hoje: Dia
}

/** As que valem no dia, da que acaba por último para a que acaba primeiro. */
export function garantiasLegaisAtivas({ fatos, hoje }: FatosNoDia): GarantiaAtiva[] {
  // flatMap lets a fact produce nothing or one guarantee. ISO end dates are then compared as text,
  // in reverse, to put the latest first.
  return fatos
    .flatMap(({ tipo, em, observacao }): GarantiaAtiva[] => {
      // The type comes from stored data and may not be in the table; checking own keys also keeps
      // inherited names such as toString from matching.
      const garantia = Object.hasOwn(GARANTIAS_LEGAIS, tipo) ? GARANTIAS_LEGAIS[tipo] : null
      // Accepts a missing value or a full timestamp by keeping the first ten characters; a
      // half-typed date fails the next test and is skipped.
      const dia = String(em ?? '').slice(0, 10)
      if (!garantia || !ehDiaIso(dia)) return []
      const { rotulo, meses, contadoDe, base } = garantia
      const ateISO = somarMeses(dia, meses)
      // A gestante fact of 2026-01-10 ends on 2026-06-10: on that day 0 days remain and it stays,
      // on the 11th it is gone. A null difference is treated as already ended.
      const diasRestantes = diasEntre(hoje, ateISO) ?? -1
      if (diasRestantes < 0) return []
      const aviso = `Garantia de emprego até ${diaBr(ateISO)} — ${meses} meses contados d${contadoDe} (${diaBr(dia)}). Desligar antes disso gera reintegração ou o pagamento de todo o período que faltava.`
      return [{ tipo, rotulo, ateISO, diasRestantes, base, ...(observacao && { observacao }), aviso }]
    })
    .sort((a, b) => b.ateISO.localeCompare(a.ateISO))
}
