/*
 * Answers the portal's request for one month of a person's schedule: the month becomes a range of
 * days, the records for it are read, and diasDaEscala reduces them to one list.
 */
import { diasDoMes, type Periodo } from '@/data/calendario/dias'
import { diasSeguidos } from '@/escalas/agenda/quadro'
import { type DiaDaEscala, diasDaEscala } from '@/escalas/valendo/diasDaEscala'
import { lerRegistrosDaEscala } from '@/escalas/valendo/servidor/lerRegistrosDaEscala'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'

export interface EscalaNoPortal {
  mes: string
  dias: DiaDaEscala[]
}

export async function lerDiasDaEscala(quem: QuemPedeNoPortal, { de, ate }: Periodo): Promise<DiaDaEscala[]> {
  const { ambiente, ficha, contexto } = quem
  // Both ends count: 2027-01-01 to 2027-01-31 differ by 30 days, and + 1 gives 31. Date-only
  // strings parse as UTC, so clock changes don't bend the division.
  const dias = diasSeguidos(de, (Date.parse(ate) - Date.parse(de)) / 86_400_000 + 1)
  return diasDaEscala(await lerRegistrosDaEscala(contexto.banco, `orgs/${ambiente}`, ficha, dias))
}

export const parteDaEscala: ParteDoPortal<EscalaNoPortal> = async (quem, mes) => {
  const dias = diasDoMes(mes)
  return { ok: true, dados: { mes, dias: await lerDiasDaEscala(quem, { de: dias[0]!, ate: dias.at(-1)! }) } }
}
