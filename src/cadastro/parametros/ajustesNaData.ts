import type { TarifaVt } from '@/beneficios/tipos'
import type { Dia } from '@/data/calendario/dias'
import { type ComPassado, naData, todosNaData } from '@/data/passado/passado'

/**
 * Os parâmetros do dia, com o que custava cada passagem: o que se grava para janeiro já está no documento em dezembro. Os cargos
 * continuam os de agora: quem apura um mês lê `cargosNaData`.
 */
export function ajustesNaData<P extends ComPassado & { tarifasVT?: TarifaVt[] }>(guardados: P, dia: Dia): P {
  const config = naData(guardados, dia)
  const tarifasVT = config.tarifasVT && todosNaData(config.tarifasVT, dia)
  return tarifasVT === config.tarifasVT ? config : { ...config, tarifasVT }
}
