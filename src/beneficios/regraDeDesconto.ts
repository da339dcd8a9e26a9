/*
 * Computes the employee's share of a benefit in whole cents, together with the Portuguese sentence
 * that explains it. A rule names its base, and a table of small calculations picks the matching
 * one and caps the result. For VR and VA the profile's rule is tried first, and the older
 * co-payment percentage applies when the rule yields null.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { centavosInteiros } from '@/folha/tabelas/tabelaDoMes'
import type { BaseDoDesconto, PerfilBeneficio, RegraDeDesconto, TipoDeVale } from './tipos'

const ATE_DUAS_CASAS = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 2 })

export const percentual = (pct: number): string => `${ATE_DUAS_CASAS.format(pct)}%`

interface BasesDoDesconto {
  salarioCentavos: number | null
  usadoCentavos: number
  recargaCentavos?: number
}

export interface DescontoCalculado {
  centavos: number
  explicacao: string
}

/**
 * Checked at run time because a base outside this set would find no calculation in the table
 * below.
 */
const BASES: ReadonlySet<string> = new Set<BaseDoDesconto>(['salario', 'usado', 'recarga', 'fixo', 'nenhum'])

/** Quanto se desconta da pessoa; nulo quando a regra não diz de quê. */
export function descontoPelaRegra(
  regra: RegraDeDesconto | null | undefined,
  { salarioCentavos, ...bases }: BasesDoDesconto,
): DescontoCalculado | null {
  if (!regra || !BASES.has(regra.base)) return null
  const usado = centavosInteiros(bases.usadoCentavos)
  // The recharge is never taken as less than what was used: 80_00 used with 50_00 recharged counts
  // as 80_00.
  const recarregado = Math.max(usado, centavosInteiros(bases.recargaCentavos))
  // A missing percentage counts as 0, and values outside 0 to 100 are pulled to the nearest end.
  const pct = Math.min(100, Math.max(0, regra.pct ?? 0))
  const parteDe = (base: number, limite: number) => Math.min(limite, Math.round((base * pct) / 100))
  // The entries are functions, so only the chosen base is calculated.
  const contas: Record<BaseDoDesconto, () => DescontoCalculado> = {
    nenhum: () => ({ centavos: 0, explicacao: 'sem desconto: a empresa banca o benefício inteiro' }),
    fixo: () => {
      const fixo = centavosInteiros(regra.fixoCentavos)
      const cortado = fixo > recarregado ? ` (limitado ao recarregado, ${formatarCentavos(recarregado)})` : ''
      return {
        centavos: Math.min(fixo, recarregado),
        explicacao: `valor fixo de ${formatarCentavos(fixo)} por mês${cortado}`,
      }
    },
    usado: () => {
      const centavos = parteDe(usado, recarregado)
      return {
        centavos,
        explicacao: `${percentual(pct)} do valor usado (${formatarCentavos(usado)}) = ${formatarCentavos(centavos)}`,
      }
    },
    recarga: () => {
      const centavos = parteDe(recarregado, recarregado)
      return {
        centavos,
        explicacao: `${percentual(pct)} do valor recarregado (${formatarCentavos(recarregado)}) = ${formatarCentavos(centavos)}`,
      }
    },
    salario: () => {
      // Null means no salary is known and gives zero with its own explanation; a salary of 0 goes
      // through the normal calculation.
      if (salarioCentavos === null)
        return { centavos: 0, explicacao: 'sem salário-base na ficha: o desconto pelo salário saiu zero' }
      // The cap is the amount used: 6% of 3000_00 is 180_00, but with 100_00 used the deduction
      // stops at 100_00.
      const centavos = parteDe(salarioCentavos, usado)
      return {
        centavos,
        explicacao: `${percentual(pct)} do salário-base (${formatarCentavos(salarioCentavos)}), sem passar do valor usado = ${formatarCentavos(centavos)}`,
      }
    },
  }
  return contas[regra.base]()
}

/** A parte da pessoa num VR ou VA do perfil: a regra dele, ou a coparticipação antiga. */
export function descontoDeVrVa(
  perfil: PerfilBeneficio,
  tipo: TipoDeVale,
  brutoCentavos: number,
  salarioCentavos: number | null,
): { centavos: number; pct: number; texto: string } {
  const regra = tipo === 'VR' ? perfil.vrDesconto : perfil.vaDesconto
  const pelaRegra = descontoPelaRegra(regra, { salarioCentavos, usadoCentavos: brutoCentavos })
  // A rule with base "nenhum" returns an object with zero cents, so it counts as an answer and
  // does not fall through to the co-payment.
  if (pelaRegra) {
    const { centavos, explicacao } = pelaRegra
    // Effective percentage with two decimals, whatever the rule's base: 50_00 of 600_00 gives
    // 8.33. A zero gross gives 0 and avoids the division.
    const pct = brutoCentavos ? Math.round((centavos * 10_000) / brutoCentavos) / 100 : 0
    return { centavos, pct, texto: `; desconto da pessoa: ${explicacao}` }
  }
  const pct = Math.min(100, Math.max(0, (tipo === 'VR' ? perfil.vrCoparticipacaoPct : perfil.vaCoparticipacaoPct) ?? 0))
  const centavos = Math.round((brutoCentavos * pct) / 100)
  return { centavos, pct, texto: `; coparticipação de ${percentual(pct)} = ${formatarCentavos(centavos)}` }
}
