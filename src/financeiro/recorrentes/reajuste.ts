/*
 * Checks a bulk price adjustment and works out, without saving, the fields each bill model would
 * receive. The preview does no validation of its own, so `validarReajuste` has to return null
 * first.
 */
import type { Dia } from '@/data/calendario/dias'
import type { ContaFixa } from './tipos'

export interface Reajuste {
  pct?: number | null
  deltaCentavos?: number | null
}

const NEGATIVO = 'Reajuste negativo não passa em massa — reduza conta a conta pela ficha.'

export function validarReajuste({ pct, deltaCentavos }: Reajuste): string | null {
  if (pct != null && deltaCentavos != null) return 'Escolha percentual OU valor fixo — não os dois.'
  if (pct != null) {
    // NaN fails both comparisons below and would otherwise pass as valid.
    if (Number.isNaN(pct)) return 'Percentual inválido.'
    if (pct < 0) return NEGATIVO
    return pct > 1000 ? 'Percentual acima de 1000% — confira o número.' : null
  }
  if (deltaCentavos == null) return 'Informe o percentual ou o valor fixo.'
  if (!Number.isInteger(deltaCentavos)) return 'Valor fixo precisa ser em centavos inteiros.'
  return deltaCentavos < 0 ? NEGATIVO : null
}

/** O que se grava em cada modelo cujo valor muda. */
export const previaDoReajuste = (contas: readonly ContaFixa[], { pct, deltaCentavos }: Reajuste, hoje: Dia) =>
  contas.flatMap(conta => {
    // Rounds to whole cents: 10001 at 4.5% is 450.045, so 450 is added.
    const aMais = pct != null ? Math.round((conta.valorCentavos * pct) / 100) : (deltaCentavos ?? 0)
    const campos = {
      valorCentavos: conta.valorCentavos + aMais,
      reajustadoEm: hoje,
      reajustePct: pct ?? null,
      reajusteDeltaCentavos: aMais,
    }
    // A zero change yields no entry, even when rounding caused it: 1% of 40 cents is 0.4, which
    // becomes 0.
    return aMais ? { conta, campos } : []
  })
