import { comoMapa } from '@nuvem/comum/valores'
import type { EstadoConhecidoDoVeiculo, ParteDaVistoria, Vistoria, VistoriaAnterior } from '../tipos'
import { naOrdemDoTempo } from './frota'
import { texto } from './valores'
import { lerAnterior, type PartesDaVistoria, soRepeteAAnterior } from './vistoria'

export function lerEstadoConhecido(dados: unknown, id: string): EstadoConhecidoDoVeiculo | null {
  const estado = comoMapa(dados)
  const anterior = lerAnterior(estado.anterior)
  const datas = Object.entries(comoMapa(estado.conferidasEm)).map(([parte, em]) => [parte, texto(em, 40)])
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

/**
 * O telefone que ficou sem sinal antes do conserto ainda sabe do amassado, e "Marcar o restante" repete-o: nem ele voltou ao
 * carro, nem é de quem fez a vistoria.
 */
function repetidasDepoisDoConserto(
  { em, partes }: Pick<Vistoria, 'em' | 'partes'>,
  antes: PartesDaVistoria | null | undefined,
  consertos: readonly Conserto[],
): Record<string, ParteDaVistoria> {
  const consertada = (id: string) => consertos.some(conserto => conserto.em <= em && conserto.partes.includes(id))
  return Object.fromEntries(
    Object.entries(partes).filter(
      ([id, parte]) => antes && !antes.partes[id] && soRepeteAAnterior(parte) && consertada(id),
    ),
  )
}

/** Com o que a vistoria se compara: o que ela só repetiu já lá estava, ainda que consertado. */
export function comOQueSeRepetiu<A extends PartesDaVistoria>(
  antes: A | null,
  vistoria: Vistoria,
  consertos: readonly Conserto[],
): A | null {
  const repetidas = repetidasDepoisDoConserto(vistoria, antes, consertos)
  return antes && { ...antes, partes: { ...antes.partes, ...repetidas } }
}

/** O que se passa a saber do carro com esta vistoria; repetida, ou fora de ordem, chega ao mesmo. */
export function estadoDepoisDe(vistoria: Vistoria, estado: Sabido | null, consertos: readonly Conserto[] = []): Sabido {
  const antes = estado?.anterior
  const conferidasEm = { ...estado?.conferidasEm }
  const partes = { ...antes?.partes }
  const repetidas = repetidasDepoisDoConserto(vistoria, antes, consertos)
  for (const [id, parte] of Object.entries(vistoria.partes)) {
    if (repetidas[id] || (conferidasEm[id] ?? '') > vistoria.em) continue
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

const comAsQueValem = (
  vistorias: readonly Vistoria[],
  estado: Sabido | null,
  consertos: readonly Conserto[],
): Sabido | null =>
  vistorias
    .filter(({ status }) => status !== 'Reprovada')
    .toSorted(naOrdemDoTempo)
    .reduce<Sabido | null>((sabido, vistoria) => {
      const deAntes = consertos.filter(({ em }) => em <= vistoria.em)
      return estadoDepoisDe(vistoria, sabido && estadoDepoisDosConsertos(sabido, deAntes), deAntes)
    }, estado)

/** Um conserto de antes de todas elas já conta em `base`, que pode saber de outro amassado depois dele. */
function consertosPorContar(
  consertos: readonly Conserto[],
  vistorias: readonly Vistoria[],
  base: VistoriaAnterior | null,
): Conserto[] {
  const [desde = ''] = [...vistorias, ...(base ? [base] : [])].map(({ em }) => em).sort()
  return consertos.filter(({ em }) => em >= desde)
}

/** O que se sabia do carro antes desta vistoria. Do que nenhuma das `outras` dele conferiu, vale `base`. */
export function sabidoAntesDe(
  vistoria: Vistoria,
  outras: readonly Vistoria[],
  base: VistoriaAnterior | null,
  consertos: readonly Conserto[],
): Sabido | null {
  const antes = outras.filter(outra => naOrdemDoTempo(outra, vistoria) < 0)
  const feitos = consertosPorContar(consertos, antes, base).filter(({ em }) => em <= vistoria.em)
  const sabido = comAsQueValem(antes, base && { anterior: base, conferidasEm: {} }, feitos)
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
  const base = primeiraRecusada(recusada, outras).comparadaCom
  const antes = sabidoAntesDe(recusada, outras, base, consertos)
  const refeito = comAsQueValem(
    outras.filter(outra => naOrdemDoTempo(outra, recusada) > 0),
    antes,
    consertosPorContar(consertos, outras, base),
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
