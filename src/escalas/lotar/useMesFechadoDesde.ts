import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import { type Dia, ehDiaIso, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { useDocumentosPorId } from '@/data/leituras/ganchos'
import { idsDosFechamentos } from '../mesFechado/mesFechado'
import { mesesDesde } from './mesesReescritos'

type Pessoas = readonly (FichaComEmpresas | undefined)[]

/** Dos meses deste dia até hoje, os já pagos a alguém. */
function useMesesFechadosDesde(dia: Dia | undefined, hoje: Dia, pessoas: Pessoas): Mes[] {
  const recentes = ehDiaIso(dia) ? mesesDesde(dia, hoje) : []
  const idsDo = (mes: Mes) =>
    idsDosFechamentos(
      [mes],
      pessoas.map((pessoa = {}) => empresaNoMes(pessoa, mes)),
    )
  const lidos = useDocumentosPorId<{ id: string; reabertaEm?: unknown }>('meses_fechados', recentes.flatMap(idsDo))
  return recentes.filter(mes => idsDo(mes).some(id => lidos[id] && !lidos[id].reabertaEm))
}

/** O primeiro dia, deste até hoje, que cai num mês já pago a alguém: o que muda vale por todos eles. */
export function useMesFechadoDesde(dia: Dia | undefined, hoje: Dia, pessoas: Pessoas): Dia | null {
  const [fechado] = useMesesFechadosDesde(dia, hoje, pessoas)
  if (!fechado || !dia) return null
  return dia.startsWith(fechado) ? dia : `${fechado}-01`
}

/** Este mês, ou o seguinte que ainda não se pagou à pessoa. */
export function usePrimeiroMesAberto(mes: Mes | undefined, hoje: Dia, pessoa: FichaComEmpresas | undefined): Mes {
  const fechados = useMesesFechadosDesde(mes && `${mes}-01`, hoje, [pessoa])
  let aberto = mes ?? hoje.slice(0, 7)
  while (fechados.includes(aberto)) aberto = proximaCompetencia(aberto)
  return aberto
}
