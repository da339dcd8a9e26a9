import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { useDocumentosPorId } from '@/data/leituras/ganchos'
import { type IdDeEmpresa, idsDosFechamentos } from '@/folha/fechamento/mesFechado'
import { mesesDesde } from './mesesReescritos'

/** O primeiro dia, deste até hoje, que cai num mês de folha fechada: a jornada nova vale por todos eles. */
export function useMesFechadoDesde(dia: Dia | undefined, hoje: Dia, empresaIds: readonly IdDeEmpresa[]): Dia | null {
  const recentes = ehDiaIso(dia) ? mesesDesde(dia, hoje) : []
  const lidos = useDocumentosPorId<{ id: string; reabertaEm?: unknown }>(
    'meses_fechados',
    idsDosFechamentos(recentes, empresaIds),
  )
  const fechado = recentes.find(mes =>
    idsDosFechamentos([mes], empresaIds).some(id => lidos[id] && !lidos[id].reabertaEm),
  )
  if (!fechado || !dia) return null
  return dia.startsWith(fechado) ? dia : `${fechado}-01`
}
