import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { feriadosDoAno } from '@/data/calendario/feriados'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import type { Posto } from '@/escalas/tipos'

/** O nome do feriado num posto, em qualquer dia; cada ano de cada posto se monta uma vez. */
export function feriadosPorPosto(postos: readonly Posto[], config: FeriadosDoAmbiente) {
  const { vivido } = calendariosDosPostos(postos, config)
  const montados = new Map<string, Map<Dia, string>>()
  return (postoId: string, dia: Dia): string | undefined => {
    const ano = dia.slice(0, 4)
    let doAno = montados.get(ano + postoId)
    if (!doAno) {
      doAno = feriadosDoAno(Number(ano), vivido(postoId))
      montados.set(ano + postoId, doAno)
    }
    return doAno.get(dia)
  }
}
