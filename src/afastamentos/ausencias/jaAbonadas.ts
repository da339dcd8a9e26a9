import { agruparPor } from '@/data/empresa/agruparPor'
import { type Ausencia, ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'

/** Das que esperam aprovação num dia que outra, já aceita, abona: qual é essa, pelo id da que espera. */
export function jaAbonadas(ausencias: readonly Ausencia[]): ReadonlyMap<string, Ausencia> {
  const pendentes = ausencias.filter(({ aprovacao }) => aprovacao === 'pendente')
  const deQuem = new Set(pendentes.map(({ funcionarioId }) => funcionarioId))
  const abonam = agruparPor(
    ausencias.filter(({ funcionarioId, status }) => deQuem.has(funcionarioId) && status !== 'Falta'),
    ({ funcionarioId }) => funcionarioId,
  )
  const abonos = new Map([...abonam].map(([id, dela]) => [id, ausenciasPorDia(dela)]))
  return new Map(
    pendentes.flatMap(({ id, funcionarioId, data }) => {
      const [abona] = abonos.get(funcionarioId)?.get(data) ?? []
      return abona ? [[id, abona]] : []
    }),
  )
}
