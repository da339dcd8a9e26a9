/*
 * Reduces a stored event to what the coordinator's phone needs. Fields are copied one by one, so a
 * new field of Evento, money included, stays out until it is added here.
 */
import type { Disponivel, Escalado, Evento, ModoDeConvite, Vaga } from '../tipos'

/** Uma noite como o coordenador a vê no celular: a equipe e as vagas, sem dinheiro. */
export interface EventoNoCampo
  extends Pick<
    Evento,
    'id' | 'nome' | 'localId' | 'localNome' | 'data' | 'horaChegada' | 'horaInicio' | 'horaFim' | 'horaLiberaSaida'
  > {
  modoConvite: ModoDeConvite
  vagas: Pick<Vaga, 'funcao' | 'rotulo' | 'quantidade'>[]
  escalados: Pick<Escalado, 'prestadorId' | 'nome' | 'funcao' | 'confirmacao'>[]
  /**
   * Always a boolean here, even when the stored offer has no such mark.
   */
  disponiveis: (Pick<Disponivel, 'prestadorId' | 'nome' | 'funcao' | 'em'> & { descartado: boolean })[]
  confirmados: number
  precisa: number
  cancelado: boolean
}

export function eventoNoCampo(evento: Evento): EventoNoCampo {
  const { id, nome, localId, localNome, data, horaChegada, horaInicio, horaFim, horaLiberaSaida } = evento
  // People who were replaced leave first, and the team, the confirmed count and the queue filter
  // all start from this list. Someone replaced can therefore appear among the available again.
  const escalados = evento.escalados.filter(({ substituidoPorNome }) => !substituidoPorNome)
  const naEscala = new Set(escalados.map(({ prestadorId }) => prestadorId))
  // Any invite mode other than 'disponibilidade' becomes 'confirmacao'. A place without a quantity
  // counts as zero in precisa: 2, 3 and a missing one give 5.
  return {
    id,
    nome,
    localId,
    localNome,
    data,
    horaChegada,
    horaInicio,
    horaFim,
    horaLiberaSaida,
    modoConvite: evento.modoConvite === 'disponibilidade' ? 'disponibilidade' : 'confirmacao',
    vagas: evento.vagas.map(({ funcao, rotulo, quantidade }) => ({
      funcao,
      ...(rotulo && { rotulo }),
      quantidade,
    })),
    escalados: escalados.map(({ prestadorId, nome: pessoa, funcao, confirmacao }) => ({
      prestadorId,
      nome: pessoa,
      funcao,
      confirmacao,
    })),
    disponiveis: (evento.disponiveis ?? [])
      .filter(({ prestadorId }) => !naEscala.has(prestadorId))
      .map(({ prestadorId, nome: pessoa, funcao, em, descartado }) => ({
        prestadorId,
        nome: pessoa,
        funcao,
        em,
        descartado: !!descartado,
      })),
    confirmados: escalados.filter(({ confirmacao }) => confirmacao === 'confirmado').length,
    precisa: evento.vagas.reduce((soma, { quantidade }) => soma + (quantidade || 0), 0),
    cancelado: evento.status === 'Cancelado',
  }
}
