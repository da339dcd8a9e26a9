import type { Banco } from '@nuvem/servidor/banco'
import type { Dia } from '@/data/calendario/dias'
import { USO_DA_PLATAFORMA, USO_SEM_AMBIENTE } from '@/data/medicao/lote'
import { agregarDias } from '../agregado'

/**
 * Soma de novo o mês de cada cliente, desde o primeiro dia até este, o mesmo para todos: um aparelho que dormiu manda de
 * manhã o que contou na véspera.
 */
export async function consolidarMes(banco: Banco, ate: Dia): Promise<void> {
  const mes = ate.slice(0, 7)
  const clientes = (await banco.buscar('orgs')).map(({ id }) => id)
  for (const orgId of [...clientes, USO_DA_PLATAFORMA, USO_SEM_AMBIENTE]) {
    const lotes = await banco.buscar('uso_dados', {
      filtros: [
        ['orgId', '==', orgId],
        ['dia', '>=', `${mes}-01`],
        ['dia', '<=', ate],
      ],
    })
    const agregado = agregarDias(lotes)[orgId]
    if (agregado) await banco.gravar(`uso_dados_mes/${orgId}_${mes}`, { ...agregado, mes, consolidadoAte: ate })
  }
}
