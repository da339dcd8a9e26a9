/*
 * Matches entry punches to planned shifts, posto by posto, and reports which shifts were covered,
 * by whom, and which leave a doubt. Shifts are taken in order of start, and each match removes its
 * punches from the posto's shared livres array, so later shifts see just what is left. A second
 * pass then gives punches back to people whose own shift had stayed uncovered. Results are built
 * after that pass, since it rewrites the matches in place.
 */
import { paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { chaveDoTipo } from '@/escalas/batidas/tiposDeBatida'
import { instanteDaBatida, MS_POR_MINUTO, postoDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import type { Ponto } from '@/ponto/tipos'
import type { ToleranciaDoTurno, TurnoMedido, TurnoPrevisto } from './tipos'

export const TOLERANCIA_PADRAO: ToleranciaDoTurno = { toleranciaAntesMin: 60, toleranciaDepoisMin: 60 }

/**
 * Minutes on either side of the start. This wider window picks the reason given for an uncovered
 * shift; it doesn't make a punch count as cover.
 */
const PERTO_DO_TURNO_MIN = 8 * 60

export const entradaQueConta = (ponto: Ponto): boolean =>
  !ponto.desconsiderada && chaveDoTipo(ponto.tipo) === 'entrada' && instanteDaBatida(ponto) > 0

/**
 * A string in batida is the reason no punch was matched, which is why the code tells the two cases
 * apart with typeof.
 */
interface TurnoCasado {
  turno: TurnoPrevisto
  batida: Ponto | keyof typeof DESCOBERTO
}

export const inicioDe = ({ data, horario }: Pick<TurnoPrevisto, 'data' | 'horario'>): number | null =>
  horario ? paraMs(`${data}T${horario}`) : null

/**
 * Minutes after the start, negative when early: 07:50 for an 08:00 shift gives -10. Without a
 * start it is Infinity, which fails both the tolerance and the nearness test.
 */
const atrasoDesde = (inicio: number | null, ponto: Ponto): number =>
  inicio === null ? Infinity : (instanteDaBatida(ponto) - inicio) / MS_POR_MINUTO

const cabeNa = ({ toleranciaAntesMin, toleranciaDepoisMin }: ToleranciaDoTurno, atraso: number): boolean =>
  atraso >= -toleranciaAntesMin && atraso <= toleranciaDepoisMin

const semCobertura = (inicio: number | null, livres: readonly Ponto[]): keyof typeof DESCOBERTO =>
  livres.some(ponto => Math.abs(atrasoDesde(inicio, ponto)) <= PERTO_DO_TURNO_MIN)
    ? 'entrada-fora-da-tolerancia'
    : 'sem-batida'

/**
 * Tira de `livres`, que vêm em ordem de hora, as batidas mais próximas do início. Entre colegas que entram juntos, cada
 * um fica com a sua: senão um apareceria cobrindo a falta do outro.
 */
function casarOsQueEntramJuntos(
  turnos: readonly TurnoPrevisto[],
  livres: Ponto[],
  tolerancia: ToleranciaDoTurno,
): TurnoCasado[] {
  // The group shares one date and time, so the first shift speaks for all; the list must not be
  // empty.
  const inicio = inicioDe(turnos[0]!)
  if (inicio === null) return turnos.map(turno => ({ turno, batida: 'sem-horario' }))
  const atraso = (ponto: Ponto) => atrasoDesde(inicio, ponto)
  // Filtering makes a copy, so sorting by distance leaves livres in time order. The slice takes at
  // most one punch per shift.
  const usadas = livres
    .filter(ponto => cabeNa(tolerancia, atraso(ponto)))
    .sort((a, b) => Math.abs(atraso(a)) - Math.abs(atraso(b)))
    .slice(0, turnos.length)
  for (const usada of usadas) livres.splice(livres.indexOf(usada), 1)
  // Own punches are assigned before the rest are handed out. If A and B start at 08:00 and the
  // punches are B's at 08:05 and C's at 08:10, B keeps B's and A is covered by C.
  const proprias = turnos.map(turno => usadas.find(ponto => ponto.funcionarioId === turno.funcionarioId))
  const alheias = usadas.filter(ponto => !proprias.includes(ponto))
  return turnos.map((turno, i) => ({
    turno,
    batida: proprias[i] ?? alheias.shift() ?? semCobertura(inicio, livres),
  }))
}

/** A de quem veio no lugar de outra pessoa; nula, se o turno é dela ou ninguém o cobriu. */
const batidaEmprestada = ({ turno, batida }: TurnoCasado): Ponto | null =>
  typeof batida === 'string' || batida.funcionarioId === turno.funcionarioId ? null : batida

/** Quem veio a horas, e cuja batida cobriu o turno de outro, fica com ela: descoberto é o de quem faltou. */
function devolverAQuemVeio(casados: readonly TurnoCasado[], livres: Ponto[], tolerancia: ToleranciaDoTurno) {
  const porOutro = casados.filter(batidaEmprestada)
  const descobertos = porOutro.length ? casados.filter(({ batida }) => typeof batida === 'string') : []
  // O turno que devolve a batida pode ser de quem também emprestou a sua.
  for (const seu of descobertos) {
    const inicio = inicioDe(seu.turno)
    for (const deOutro of porOutro) {
      // Read again on each pass, because an earlier return may have changed this match.
      const batida = batidaEmprestada(deOutro)
      if (batida?.funcionarioId !== seu.turno.funcionarioId || !cabeNa(tolerancia, atrasoDesde(inicio, batida)))
        continue
      seu.batida = batida
      // The shift that gives up the punch tries again with what is still free. If A starts at
      // 07:00, B at 08:00 and B punches at 07:40, A first takes that punch; here B gets it back
      // and A ends uncovered.
      deOutro.batida = casarOsQueEntramJuntos([deOutro.turno], livres, tolerancia)[0]!.batida
      if (typeof deOutro.batida === 'string') descobertos.push(deOutro)
      break
    }
  }
}

const DESCOBERTO = {
  'sem-horario': 'Turno sem horário na escala — não dá para casar com o ponto.',
  'entrada-fora-da-tolerancia': 'Houve batida no posto, mas fora da tolerância do turno — confira antes de fechar.',
  'sem-batida': 'Nenhuma batida no posto nesta janela — turno sem substituição.',
}

function medirTurno({ turno, batida }: TurnoCasado): TurnoMedido {
  const { postoId, data, horario, funcionarioId: escaladoId, funcionarioNome: escaladoNome } = turno
  const medido = { postoId, data, horario, escaladoId, escaladoNome, coberto: false }
  if (typeof batida === 'string') return { ...medido, duvida: batida, explicacao: DESCOBERTO[batida] }
  const coberto = {
    ...medido,
    coberto: true,
    cobertoPorId: batida.funcionarioId,
    cobertoPorNome: batida.funcionarioNome,
  }
  // A punch with no person id covers the shift without raising a doubt.
  if (!batida.funcionarioId || batida.funcionarioId === escaladoId) return coberto
  return {
    ...coberto,
    duvida: 'pessoa-diferente',
    explicacao: `Coberto por ${batida.funcionarioNome || 'outro colaborador'} no lugar de ${escaladoNome || 'quem estava escalado'} — falta reposta, conta como coberto.`,
  }
}

export function compararTurnosComPonto(pedido: {
  turnos: readonly TurnoPrevisto[]
  pontos: readonly Ponto[]
  tolerancia?: ToleranciaDoTurno
}) {
  const { tolerancia = TOLERANCIA_PADRAO } = pedido
  const entradas = pedido.pontos.filter(entradaQueConta).sort((a, b) => instanteDaBatida(a) - instanteDaBatida(b))
  const entradasPorPosto = agruparPor(entradas, postoDaBatida)
  // Serves as both sort key and group key. A null time is joined as "null", which sorts after that
  // day's digits.
  const quando = ({ data, horario }: TurnoPrevisto) => data + horario
  const emOrdem = pedido.turnos.toSorted((a, b) => Number(quando(a) > quando(b)) - Number(quando(a) < quando(b)))
  return [...agruparPor(emOrdem, ({ postoId }) => postoId)].map(([postoId, previstos]) => {
    const livres = entradasPorPosto.get(postoId) ?? []
    const casados = [...agruparPor(previstos, quando).values()].flatMap(juntos =>
      casarOsQueEntramJuntos(juntos, livres, tolerancia),
    )
    devolverAQuemVeio(casados, livres, tolerancia)
    const turnos = casados.map(medirTurno)
    return {
      postoId,
      turnosPrevistos: turnos.length,
      turnosCobertos: turnos.filter(({ coberto }) => coberto).length,
      duvidosos: turnos.filter(({ duvida }) => duvida),
      turnos,
    }
  })
}
