/*
 * Joins two live queries, the open requests and those resolved within a period, into one list in
 * the order of attending. Both use the same scope filters, and each stays off while its key is
 * empty. The result is loading while either one is, and an error of the open requests is shown
 * before one of the resolved.
 */
import { onde, type Restricao } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { dentroDoPeriodo, limitesDoPeriodo } from '@/data/calendario/fuso'
import { periodoValido } from '@/data/ui/listas/periodo'
import { consultaDosPedidos, daEmpresa, doAutor } from './consultas'
import { naOrdemDeAtender, SITUACOES_ABERTAS } from './situacoes'
import type { PedidoDeSuporte } from './tipos'
import { useConsultaAoVivo } from './useConsultaAoVivo'

/** "dono": os de todos os clientes; "ambiente": os da empresa; "meus": os que a própria pessoa abriu. */
export type EscopoDoSuporte = 'dono' | 'ambiente' | 'meus'

function filtrosDoEscopo(escopo: EscopoDoSuporte, orgId: string, uid: string): Restricao[] {
  if (escopo === 'dono') return []
  return escopo === 'ambiente' ? [daEmpresa(orgId)] : [daEmpresa(orgId), doAutor(uid)]
}

/** Os abertos, sempre; os resolvidos, só os do período. */
export function usePedidosDeSuporte(escopo: EscopoDoSuporte, orgId: string, uid: string, periodo: Periodo) {
  // "dono" needs no id, "ambiente" needs orgId, and "meus" needs both: with orgId set and uid
  // empty, "meus" gives false and neither query is built.
  const le = escopo === 'dono' || (!!orgId && (escopo === 'ambiente' || !!uid))
  const filtros = () => filtrosDoEscopo(escopo, orgId, uid)
  // An invalid period turns off only the resolved query; the open requests go on being read. The
  // limits!.de and limits!.ate below hold because that query is built only under a non-empty key,
  // which requires these limits.
  const limites = le && periodoValido(periodo) ? limitesDoPeriodo(periodo) : null

  const abertos = useConsultaAoVivo<PedidoDeSuporte>(le ? `abertos|${escopo}|${orgId}|${uid}` : '', () =>
    consultaDosPedidos(...filtros(), onde('situacao', 'in', [...SITUACOES_ABERTAS])),
  )
  const resolvidos = useConsultaAoVivo<PedidoDeSuporte>(
    limites ? `resolvidos|${escopo}|${orgId}|${uid}|${limites.de}|${limites.ate}` : '',
    () =>
      consultaDosPedidos(
        ...filtros(),
        onde('situacao', '==', 'resolvido'),
        onde('resolvidoEm', '>=', limites!.de),
        onde('resolvidoEm', '<=', limites!.ate),
      ),
  )
  const { de, ate } = periodo
  // Depends on the two dates and not on the period object, so a new object with the same dates
  // doesn't sort the list again.
  const pedidos = useMemo(
    () =>
      naOrdemDeAtender([
        ...abertos.dados,
        ...resolvidos.dados.filter(({ resolvidoEm }) => dentroDoPeriodo(resolvidoEm, { de, ate })),
      ]),
    [abertos.dados, resolvidos.dados, de, ate],
  )
  return {
    pedidos,
    carregando: abertos.carregando || resolvidos.carregando,
    erro: abertos.erro ?? resolvidos.erro,
  }
}
