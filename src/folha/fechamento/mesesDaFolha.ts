import { type Mes, mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { type CabecalhoDaFolha, type FolhaFechada, linhaDaPessoa } from '../folhaFechada'

const MAXIMO_DE_MESES = 600

/** Os buracos desde o primeiro fechamento até o mês anterior ao atual. */
export function mesesReabertosOuNuncaFechados(
  fechadas: readonly Pick<CabecalhoDaFolha, 'id' | 'reabertaEm'>[],
  competenciaAtual: Mes,
): { reabertas: Mes[]; nuncaFechadas: Mes[]; desde: Mes | null } {
  const doMes = new Map(fechadas.map(fechada => [fechada.id.slice(0, 7), fechada]))
  const desde = [...doMes.keys()].sort()[0] ?? null
  const meses = desde ? mesesEntre(desde, mesAnterior(competenciaAtual), MAXIMO_DE_MESES) : []
  return {
    reabertas: meses.filter(mes => doMes.get(mes)?.reabertaEm),
    nuncaFechadas: meses.filter(mes => !doMes.has(mes)),
    desde,
  }
}

export function fgtsAcumulado(
  fechadas: readonly Pick<FolhaFechada, 'competencia' | 'reabertaEm' | 'linhas'>[],
  funcionarioId: string,
): { centavos: number; meses: number; daPrimeira: Mes | null; daUltima: Mes | null } {
  const depositos = fechadas
    .filter(({ reabertaEm }) => !reabertaEm)
    .map(fechada => ({ mes: fechada.competencia, fgts: linhaDaPessoa(fechada, funcionarioId)?.r.fgts ?? 0 }))
    .filter(({ fgts }) => Number.isFinite(fgts) && fgts > 0)
  const meses = depositos.map(({ mes }) => mes).sort()
  return {
    centavos: depositos.reduce((soma, { fgts }) => soma + Math.round(fgts), 0),
    meses: meses.length,
    daPrimeira: meses[0] ?? null,
    daUltima: meses.at(-1) ?? null,
  }
}
