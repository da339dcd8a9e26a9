import { paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { chaveDoTipo } from '@/ponto/frequencia/tiposDeBatida'
import { instanteDaBatida, MS_POR_MINUTO } from '@/ponto/frequencia/turnosDeBatidas'
import type { Ponto } from '@/ponto/tipos'
import type { ReguaDeTolerancia, TurnoMedido, TurnoPrevisto } from './tipos'

export const TOLERANCIA_PADRAO: ReguaDeTolerancia = { toleranciaAntesMin: 60, toleranciaDepoisMin: 60 }

const PERTO_DO_TURNO_MIN = 8 * 60

export const entradaQueConta = (ponto: Ponto): boolean =>
  !ponto.desconsiderada && chaveDoTipo(ponto.tipo) === 'entrada' && instanteDaBatida(ponto) > 0

/** Tira de `livres`, que vêm em ordem de hora, a batida que cobre o turno. */
function medirTurno(turno: TurnoPrevisto, livres: Ponto[], regua: ReguaDeTolerancia): TurnoMedido {
  const { postoId, data, horario, funcionarioId: escaladoId, funcionarioNome: escaladoNome } = turno
  const medido = { postoId, data, horario, escaladoId, escaladoNome, coberto: false }
  const inicio = horario ? paraMs(`${data}T${horario}`) : null
  if (inicio === null)
    return {
      ...medido,
      duvida: 'sem-horario',
      explicacao: 'Turno sem horário na escala — não dá para casar com o ponto.',
    }
  const atraso = (ponto: Ponto) => (instanteDaBatida(ponto) - inicio) / MS_POR_MINUTO
  const [batida] = livres
    .filter(ponto => atraso(ponto) >= -regua.toleranciaAntesMin && atraso(ponto) <= regua.toleranciaDepoisMin)
    .sort((a, b) => Math.abs(atraso(a)) - Math.abs(atraso(b)))
  if (!batida)
    return livres.some(ponto => Math.abs(atraso(ponto)) <= PERTO_DO_TURNO_MIN)
      ? {
          ...medido,
          duvida: 'entrada-fora-da-tolerancia',
          explicacao: 'Houve batida no posto, mas fora da tolerância do turno — confira antes de fechar.',
        }
      : {
          ...medido,
          duvida: 'sem-batida',
          explicacao: 'Nenhuma batida no posto nesta janela — turno sem substituição.',
        }
  livres.splice(livres.indexOf(batida), 1)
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
  regua?: ReguaDeTolerancia
}) {
  const entradas = pedido.pontos.filter(entradaQueConta).sort((a, b) => instanteDaBatida(a) - instanteDaBatida(b))
  const entradasPorPosto = agruparPor(entradas, ponto => ponto.cobertura?.postoId ?? ponto.postoId)
  const quando = ({ data, horario }: TurnoPrevisto) => data + horario
  const emOrdem = pedido.turnos.toSorted((a, b) => Number(quando(a) > quando(b)) - Number(quando(a) < quando(b)))
  return [...agruparPor(emOrdem, ({ postoId }) => postoId)].map(([postoId, previstos]) => {
    const livres = entradasPorPosto.get(postoId) ?? []
    const turnos = previstos.map(turno => medirTurno(turno, livres, pedido.regua ?? TOLERANCIA_PADRAO))
    return {
      postoId,
      turnosPrevistos: turnos.length,
      turnosCobertos: turnos.filter(({ coberto }) => coberto).length,
      duvidosos: turnos.filter(({ duvida }) => duvida),
      turnos,
    }
  })
}
