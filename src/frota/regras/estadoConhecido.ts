import type { EstadoConhecidoDoVeiculo, ParteDaVistoria, Vistoria, VistoriaAnterior } from '../tipos'
import { naOrdemDoTempo } from './frota'
import { mapa, texto } from './valores'
import { lerAnterior } from './vistoria'

export function lerEstadoConhecido(dados: unknown, id: string): EstadoConhecidoDoVeiculo | null {
  const estado = mapa(dados)
  const anterior = lerAnterior(estado.anterior)
  const datas = Object.entries(mapa(estado.conferidasEm)).map(([parte, em]) => [parte, texto(em, 40)])
  return anterior && { id, anterior, conferidasEm: Object.fromEntries(datas) }
}

type Sabido = Omit<EstadoConhecidoDoVeiculo, 'id'>

/** As partes que deixaram de estar avariadas, e desde quando. */
export interface Conserto {
  em: string
  partes: readonly string[]
}

const soAsAvarias = (partes: Record<string, ParteDaVistoria>): Record<string, ParteDaVistoria> =>
  Object.fromEntries(
    Object.entries(partes).flatMap(([id, parte]) =>
      parte.situacao === 'avaria' ? [[id, { ...parte, fotos: [] }]] : [],
    ),
  )

/** O que se passa a saber do carro com esta vistoria; repetida, ou fora de ordem, chega ao mesmo. */
export function estadoDepoisDe(vistoria: Vistoria, estado: Sabido | null): Sabido {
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

/** Só uma vistoria de depois do conserto torna a dizer que a parte está avariada. */
export function estadoDepoisDosConsertos<S extends Sabido>(estado: S, consertos: readonly Conserto[]): S {
  const conferidasEm = { ...estado.conferidasEm }
  const partes = { ...estado.anterior.partes }
  for (const conserto of consertos)
    for (const id of conserto.partes) {
      if ((conferidasEm[id] ?? '') > conserto.em) continue
      conferidasEm[id] = conserto.em
      delete partes[id]
    }
  return { ...estado, anterior: { ...estado.anterior, partes }, conferidasEm }
}

const comAsQueValem = (vistorias: readonly Vistoria[], estado: Sabido | null): Sabido | null =>
  vistorias
    .filter(({ status }) => status !== 'Reprovada')
    .toSorted(naOrdemDoTempo)
    .reduce<Sabido | null>((sabido, vistoria) => estadoDepoisDe(vistoria, sabido), estado)

/** O que se sabia do carro antes desta vistoria. Do que nenhuma das `outras` dele conferiu, vale `base`. */
export function sabidoAntesDe(
  vistoria: Vistoria,
  outras: readonly Vistoria[],
  base: VistoriaAnterior | null,
  consertos: readonly Conserto[],
): Sabido | null {
  const antes = outras.filter(outra => naOrdemDoTempo(outra, vistoria) < 0)
  const sabido = comAsQueValem(antes, base && { anterior: base, conferidasEm: {} })
  // Um conserto de antes de todas elas já conta em `base`, que pode saber de outro amassado depois dele.
  const [desde = ''] = [...antes, ...(base ? [base] : [])].map(({ em }) => em).sort()
  const feitos = consertos.filter(({ em }) => em >= desde && em <= vistoria.em)
  return sabido && estadoDepoisDosConsertos(sabido, feitos)
}

/**
 * Com o que se compara a que chega depois de outras mais novas, ou de um conserto: o carro como aquela o encontrou, pelas
 * `anteriores` a ela. Da parte que ninguém conferiu depois, vale o que se sabe hoje, que pode vir de mais longe do que elas.
 */
export function sabidoAntesDaTardia(
  vistoria: Vistoria,
  anteriores: readonly Vistoria[],
  { anterior: hoje, conferidasEm }: Sabido,
  consertos: readonly Conserto[],
): VistoriaAnterior | null {
  const antes = sabidoAntesDe(vistoria, anteriores, null, consertos)?.anterior
  if (!antes) return null
  const partesDe = (partes: VistoriaAnterior['partes'], conferidaDepois: boolean) =>
    Object.entries(partes).filter(([id]) => (conferidasEm[id] ?? '') > vistoria.em === conferidaDepois)
  const ultima = hoje.em <= vistoria.em ? hoje : antes
  return { ...ultima, partes: Object.fromEntries([...partesDe(antes.partes, true), ...partesDe(hoje.partes, false)]) }
}

/** A vistoria com que começou a conversa: a recusada que se comparou com outra recusada repete o que ela dizia. */
export function primeiraRecusada(recusada: Vistoria, outras: readonly Vistoria[]): Vistoria {
  const anterior = outras.find(({ id, status }) => id === recusada.comparadaCom?.id && status === 'Reprovada')
  return anterior && naOrdemDoTempo(anterior, recusada) < 0 ? primeiraRecusada(anterior, outras) : recusada
}

/** Do que a recusada disse por último, volta o que se sabia antes dela; o resto fica. Nulo: nada mais se sabe do carro. */
export function estadoSemARecusada(
  estado: Sabido,
  recusada: Vistoria,
  outras: readonly Vistoria[],
  consertos: readonly Conserto[],
): Sabido | null {
  const antes = sabidoAntesDe(recusada, outras, primeiraRecusada(recusada, outras).comparadaCom, consertos)
  const refeito = comAsQueValem(
    outras.filter(outra => naOrdemDoTempo(outra, recusada) > 0),
    antes,
  )
  if (!refeito) return null
  const partes = { ...estado.anterior.partes }
  const conferidasEm = { ...estado.conferidasEm }
  for (const id of Object.keys(recusada.partes)) {
    if (conferidasEm[id] !== recusada.em) continue
    delete partes[id]
    delete conferidasEm[id]
    const [parte, em] = [refeito.anterior.partes[id], refeito.conferidasEm[id]]
    if (parte) partes[id] = parte
    if (em) conferidasEm[id] = em
  }
  return { anterior: { ...refeito.anterior, km: estado.anterior.km, partes }, conferidasEm }
}
