import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { type EstadoDaLeitura, estadoDasLeituras, juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useCollection, useDoc } from '@/data/leituras/ganchos'
import type { Turno } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { useOntem } from '@/shell/aparelho/useOntem'
import type { EquipeDaRonda, ExecucaoRonda, Ronda } from '../tipos'
import { type GuardasDaRonda, guardasDaRonda } from './quemPodeIniciar'
import { rondasDoTelefone } from './rondasDoTelefone'

/** O posto deste telefone; sem ele, a ficha de quem entrou. É por aí que se acham as rondas. */
export function useDonoDasRondas() {
  const { ator } = useAuth()
  const { postoId = null, funcionarioId = null } = ator?.perfil ?? {}
  return { postoId, funcionarioId, dono: postoId || funcionarioId || '' }
}

/** As rondas deste telefone, com o que se fez delas de ontem a amanhã e o que ainda está em andamento. */
export function useMinhasRondas(dono: string) {
  const minhas = onde('visivelA', 'array-contains', dono)
  const perto = onde('data', '>=', useOntem())
  const rondas = useCollection('rondas', minhas)
  const recentes = useCollection('rondas_execucoes', minhas, perto)
  const abertas = useCollection('rondas_execucoes', minhas, onde('status', '==', 'em_andamento'))
  const conferidas = useColecaoConferida('rondas_execucoes', minhas, perto)
  const justificativas = useCollection('rondas_justificativas', minhas, perto)

  const execucoes = useMemo<ExecucaoRonda[]>(
    () => [...new Map([...abertas.data, ...recentes.data].map(execucao => [execucao.id, execucao])).values()],
    [abertas.data, recentes.data],
  )
  const lidas = !rondas.carregando && !rondas.erro
  const { ativas, porId } = useMemo(
    () => rondasDoTelefone(rondas.data, lidas ? execucoes : []),
    [rondas.data, lidas, execucoes],
  )
  return {
    rondas: ativas,
    porId,
    execucoes,
    justificativas: justificativas.data,
    /** Falso enquanto só se sabe o que o aparelho tinha guardado: outro telefone do posto pode já ter começado. */
    conferido: !conferidas.carregando && !conferidas.erro,
    ...juntarLeituras(rondas, recentes, abertas, justificativas),
  }
}

/** Sem sinal, ou acabado de ligar, o telefone ainda lê desde o último dia em que viu o servidor: o de hoje tem de caber. */
const DIAS_DE_TURNOS = 8

interface Guardas {
  /** Sem os rostos, qualquer um assinaria por quem tem o dele cadastrado. */
  leitura: EstadoDaLeitura
  /** A do posto deste telefone. */
  equipe: EquipeDaRonda | null
  /** Os turnos publicados, quando já se leram. */
  turnos: readonly Turno[] | null
  guardasDe: (ronda: Ronda, agoraMs: number) => GuardasDaRonda
}

/** Quem pode começar uma ronda aqui, com o rosto de cada um. */
export function useGuardas(): Guardas {
  const desde = useOntem()
  const { ator } = useAuth()
  const { postoId, funcionarioId } = useDonoDasRondas()
  const equipe = useDoc('rondas_equipe', postoId)
  const posto = useDoc('postos', postoId)
  const daPessoa = onde('funcionarioId', '==', funcionarioId || '-')
  // Quem tem ficha só lê os próprios turnos; o telefone do posto, os do posto.
  const soOsSeus = ator?.role === 'Colaborador' && funcionarioId
  const turnos = useCollection(
    'turnos',
    soOsSeus ? daPessoa : onde('postoId', '==', postoId || '-'),
    onde('data', '>=', desde),
    onde('data', '<=', somarDias(desde, DIAS_DE_TURNOS)),
  )
  const rostos = useCollection(funcionarioId ? 'biometria' : '', daPessoa)
  const rosto = rostos.data.find(({ ativo, descriptor }) => ativo && descriptor?.length)
  const eu = funcionarioId
    ? { funcionarioId, nome: ator?.nome || 'Colaborador', ...(rosto?.descriptor && { descriptor: rosto.descriptor }) }
    : null
  return {
    leitura: estadoDasLeituras(equipe, rostos),
    equipe: equipe.data,
    turnos: turnos.carregando ? null : turnos.data,
    guardasDe: (ronda, agoraMs) =>
      guardasDaRonda({
        ronda,
        eu,
        soEu: !postoId,
        agoraMs,
        turnos: turnos.data,
        equipe: equipe.data,
        regime: posto.data?.regimeEscala ?? null,
      }),
  }
}
