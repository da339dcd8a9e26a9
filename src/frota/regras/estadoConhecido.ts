import type { EstadoConhecidoDoVeiculo, ParteDaVistoria, Vistoria, VistoriaAnterior } from '../tipos'
import { mapa, texto } from './valores'
import { lerAnterior } from './vistoria'

export function lerEstadoConhecido(dados: unknown, id: string): EstadoConhecidoDoVeiculo | null {
  const estado = mapa(dados)
  const anterior = lerAnterior(estado.anterior)
  const datas = Object.entries(mapa(estado.conferidasEm)).map(([parte, em]) => [parte, texto(em, 40)])
  return anterior && { id, anterior, conferidasEm: Object.fromEntries(datas) }
}

const soAsAvarias = (partes: Record<string, ParteDaVistoria>): Record<string, ParteDaVistoria> =>
  Object.fromEntries(
    Object.entries(partes).flatMap(([id, parte]) =>
      parte.situacao === 'avaria' ? [[id, { ...parte, fotos: [] }]] : [],
    ),
  )

/** O que se passa a saber do carro com esta vistoria; repetida, ou fora de ordem, chega ao mesmo. */
export function estadoDepoisDe(
  vistoria: Vistoria,
  estado: Omit<EstadoConhecidoDoVeiculo, 'id'> | null,
): Omit<EstadoConhecidoDoVeiculo, 'id'> {
  const antes = estado?.anterior
  const conferidasEm = { ...estado?.conferidasEm }
  const partes = { ...antes?.partes }
  for (const [id, parte] of Object.entries(vistoria.partes)) {
    if ((conferidasEm[id] ?? '') > vistoria.em) continue
    conferidasEm[id] = vistoria.em
    delete partes[id]
    Object.assign(partes, soAsAvarias({ [id]: parte }))
  }
  const ehAUltima = !antes || vistoria.em >= antes.em
  const [nova, velha] = ehAUltima ? [vistoria, antes] : [antes, vistoria]
  const anterior: VistoriaAnterior = {
    id: nova.id,
    tipo: nova.tipo,
    em: nova.em,
    motoristaNome: nova.motoristaNome,
    km: nova.km ?? velha?.km ?? null,
    combustivelPct: nova.combustivelPct ?? velha?.combustivelPct ?? null,
    limpezaInterna: nova.limpezaInterna ?? velha?.limpezaInterna ?? null,
    limpezaExterna: nova.limpezaExterna ?? velha?.limpezaExterna ?? null,
    itensDoVeiculo: { ...velha?.itensDoVeiculo, ...nova.itensDoVeiculo },
    partes,
  }
  return { anterior, conferidasEm }
}
