import { CATALOGO_DE_ESCALAS } from '@/escalas/jornada/catalogoDeEscalas'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'

/** O mês da conta dos postos. */
export const DIAS_DO_MES = 30
/** Numa escala que não diz os dias que trabalha. */
export const DIAS_COMUNS = 22

/** Quantos dias uma pessoa trabalha no mês, como se vende. */
const DIAS_VENDIDOS_POR_ESCALA: Readonly<Record<string, number>> = {
  '5x2': 22,
  '6x1': 26,
  '44h semanais': 22,
  '12x36': 15,
}

/** Nulo na escala que não diz os seus dias. */
export function diasPorMes(jornada: string): number | null {
  const vendidos = DIAS_VENDIDOS_POR_ESCALA[jornada.trim()]
  if (vendidos) return vendidos
  const { corridas, cicloDias } = familiaDaEscala(jornada)
  if (!corridas || !cicloDias) return null
  const deTrabalho = corridas.filter((_, i) => i % 2 === 0).reduce((soma, dias) => soma + dias, 0)
  return Math.round((DIAS_DO_MES * deTrabalho * 10) / cicloDias) / 10
}

export const JORNADAS_COM_DIAS: readonly { jornada: string; dias: number }[] = CATALOGO_DE_ESCALAS.flatMap(
  ({ tipo }) => {
    const dias = diasPorMes(tipo)
    return dias ? { jornada: tipo, dias } : []
  },
)
