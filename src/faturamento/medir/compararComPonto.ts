import { paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { chaveDoTipo } from '@/ponto/frequencia/tiposDeBatida'
import { instanteDaBatida, MS_POR_MINUTO } from '@/ponto/frequencia/turnosDeBatidas'
import type { Ponto } from '@/ponto/tipos'
import type { ToleranciaDoTurno, TurnoMedido, TurnoPrevisto } from './tipos'

const TOLERANCIA_PADRAO: ToleranciaDoTurno = { toleranciaAntesMin: 60, toleranciaDepoisMin: 60 }

const PERTO_DO_TURNO_MIN = 8 * 60

export const entradaQueConta = (ponto: Ponto): boolean =>
  !ponto.desconsiderada && chaveDoTipo(ponto.tipo) === 'entrada' && instanteDaBatida(ponto) > 0

/**
 * Tira de `livres`, que vêm em ordem de hora, as batidas mais próximas do início. Entre colegas que entram juntos, cada
 * um fica com a sua: senão um apareceria cobrindo a falta do outro.
 */
function medirOsQueEntramJuntos(turnos: readonly TurnoPrevisto[], livres: Ponto[], tolerancia: ToleranciaDoTurno) {
  const { data, horario } = turnos[0]!
  const inicio = horario ? paraMs(`${data}T${horario}`) : null
  if (inicio === null) return turnos.map(turno => medirTurno(turno, 'sem-horario'))
  const atraso = (ponto: Ponto) => (instanteDaBatida(ponto) - inicio) / MS_POR_MINUTO
  const usadas = livres
    .filter(ponto => atraso(ponto) >= -tolerancia.toleranciaAntesMin && atraso(ponto) <= tolerancia.toleranciaDepoisMin)
    .sort((a, b) => Math.abs(atraso(a)) - Math.abs(atraso(b)))
    .slice(0, turnos.length)
  for (const usada of usadas) livres.splice(livres.indexOf(usada), 1)
  const proprias = turnos.map(turno => usadas.find(ponto => ponto.funcionarioId === turno.funcionarioId))
  const alheias = usadas.filter(ponto => !proprias.includes(ponto))
  const duvida = () =>
    livres.some(ponto => Math.abs(atraso(ponto)) <= PERTO_DO_TURNO_MIN) ? 'entrada-fora-da-tolerancia' : 'sem-batida'
  return turnos.map((turno, i) => medirTurno(turno, proprias[i] ?? alheias.shift() ?? duvida()))
}

const DESCOBERTO = {
  'sem-horario': 'Turno sem horário na escala — não dá para casar com o ponto.',
  'entrada-fora-da-tolerancia': 'Houve batida no posto, mas fora da tolerância do turno — confira antes de fechar.',
  'sem-batida': 'Nenhuma batida no posto nesta janela — turno sem substituição.',
}

function medirTurno(turno: TurnoPrevisto, batida: Ponto | keyof typeof DESCOBERTO): TurnoMedido {
  const { postoId, data, horario, funcionarioId: escaladoId, funcionarioNome: escaladoNome } = turno
  const medido = { postoId, data, horario, escaladoId, escaladoNome, coberto: false }
  if (typeof batida === 'string') return { ...medido, duvida: batida, explicacao: DESCOBERTO[batida] }
  const coberto = {
    ...medido,
    coberto: true,
    cobertoPorId: batida.funcionarioId,
    cobertoPorNome: batida.funcionarioNome,
  }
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
  const entradas = pedido.pontos.filter(entradaQueConta).sort((a, b) => instanteDaBatida(a) - instanteDaBatida(b))
  const entradasPorPosto = agruparPor(entradas, ponto => ponto.cobertura?.postoId ?? ponto.postoId)
  const quando = ({ data, horario }: TurnoPrevisto) => data + horario
  const emOrdem = pedido.turnos.toSorted((a, b) => Number(quando(a) > quando(b)) - Number(quando(a) < quando(b)))
  return [...agruparPor(emOrdem, ({ postoId }) => postoId)].map(([postoId, previstos]) => {
    const livres = entradasPorPosto.get(postoId) ?? []
    const turnos = [...agruparPor(previstos, quando).values()].flatMap(juntos =>
      medirOsQueEntramJuntos(juntos, livres, pedido.tolerancia ?? TOLERANCIA_PADRAO),
    )
    return {
      postoId,
      turnosPrevistos: turnos.length,
      turnosCobertos: turnos.filter(({ coberto }) => coberto).length,
      duvidosos: turnos.filter(({ duvida }) => duvida),
      turnos,
    }
  })
}
