import { type Dia, ehDiaIso, type Mes } from '@/data/calendario/dias'
import { useDocumentosPorId } from '@/data/leituras/ganchos'
import { empresaNoMes, type FichaComEmpresas } from '@/folha/contrato/empresaDeOrigem'
import { idsDosFechamentos } from '@/folha/fechamento/mesFechado'
import { mesesDesde } from './mesesReescritos'

/** O primeiro dia, deste até hoje, que cai num mês já pago a alguém: o que muda vale por todos eles. */
export function useMesFechadoDesde(
  dia: Dia | undefined,
  hoje: Dia,
  pessoas: readonly (FichaComEmpresas | undefined)[],
): Dia | null {
  const recentes = ehDiaIso(dia) ? mesesDesde(dia, hoje) : []
  const idsDo = (mes: Mes) =>
    idsDosFechamentos(
      [mes],
      pessoas.map((pessoa = {}) => empresaNoMes(pessoa, mes)),
    )
  const lidos = useDocumentosPorId<{ id: string; reabertaEm?: unknown }>('meses_fechados', recentes.flatMap(idsDo))
  const fechado = recentes.find(mes => idsDo(mes).some(id => lidos[id] && !lidos[id].reabertaEm))
  if (!fechado || !dia) return null
  return dia.startsWith(fechado) ? dia : `${fechado}-01`
}
