import { compararTexto } from '@/data/texto/basico'
import { type EscalaDoDia, escalaDoDia, quemEstaNoTurno } from '@/escalas/agenda/escalaDoDia'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { EquipeDaRonda, Ronda } from '../tipos'
import { deServico } from './foraDeServico'
import { comQuemAindaAFaz } from './quemAindaAFaz'

export interface CandidatoDaRonda {
  funcionarioId: string
  nome: string
  /** O rosto cadastrado; sem ele, a pessoa assina. */
  descriptor?: number[]
  prestador?: true
  /** Está no turno publicado do posto. */
  escalado?: true
}

export interface GuardasDaRonda {
  escalados: CandidatoDaRonda[]
  outros: CandidatoDaRonda[]
  motivo: EscalaDoDia['motivo']
}

interface QuemHa {
  ronda: Pick<Ronda, 'postoId' | 'guardas' | 'inicioManual' | 'funcionarioId'>
  /** A do posto; sem ela, não se sabe quem saiu da empresa. */
  equipe: EquipeDaRonda | null
  turnos: readonly Turno[]
  regime: Posto['regimeEscala'] | null
  /** A ficha de quem entrou, se a conta tem uma. */
  eu: CandidatoDaRonda | null
  /** O telefone é de uma pessoa, e não de um posto. */
  soEu?: boolean
  agoraMs: number
}

/** Quem pode começar esta ronda neste telefone, agora. */
export function guardasDaRonda({ ronda, equipe, turnos, regime, eu, soEu, agoraMs }: QuemHa): GuardasDaRonda {
  const { postoId, guardas = [], inicioManual } = comQuemAindaAFaz(ronda, equipe)
  // Quem hoje não vem não fecha a ronda aos outros, e pode ter trocado com alguém: continua na lista.
  const { funcionarioId: designado, guardas: osQueVem = [] } = comQuemAindaAFaz(ronda, deServico(equipe, agoraMs))
  const soOsDaLista = guardas.length > 0 && osQueVem.length === guardas.length
  const pessoas = equipe?.pessoas ?? []
  const pode = ({ funcionarioId }: { funcionarioId: string }) =>
    inicioManual !== 'designado' || !designado || funcionarioId === designado
  const daEquipe = new Map(pessoas.map(pessoa => [pessoa.funcionarioId, pessoa]))
  const daLista = new Map(guardas.map(guarda => [guarda.funcionarioId, guarda]))

  const candidato = ({ funcionarioId, nome }: { funcionarioId: string; nome: string }): CandidatoDaRonda => {
    const descriptor =
      daEquipe.get(funcionarioId)?.descriptor ?? (eu?.funcionarioId === funcionarioId ? eu.descriptor : undefined)
    return {
      funcionarioId,
      nome: daLista.get(funcionarioId)?.nome || nome || 'Colaborador',
      ...(descriptor?.length && { descriptor }),
      ...(daLista.get(funcionarioId)?.prestador && { prestador: true }),
    }
  }

  if (!postoId) {
    const outros = guardas.length
      ? guardas
          .filter(pode)
          .toSorted((a, b) => compararTexto(a.nome, b.nome))
          .map(candidato)
      : eu
        ? [eu]
        : []
    return { escalados: [], outros, motivo: 'regime-aberto' }
  }

  // Aqui não chegam a equipe do posto nem o rosto dos outros, e qualquer um assinaria por eles.
  if (soEu && eu) return { escalados: [], outros: [eu].filter(pode).map(candidato), motivo: 'regime-aberto' }

  const doPosto = pessoas.filter(({ lotada }) => lotada)
  const universo: EquipeDaRonda['pessoas'] = osQueVem.length ? guardas : [...guardas, ...doPosto]
  const lotacao = universo.map(
    ({ funcionarioId, nome, horaEntrada, horaSaida }) =>
      ({
        id: funcionarioId,
        funcionarioId,
        funcionarioNome: nome,
        postoId,
        status: 'Ativo',
        horaEntrada,
        horaSaida,
      }) as Lotacao,
  )
  const noPosto = { postoId, agoraMs, turnos, ...(soOsDaLista && { universo: new Set(daLista.keys()) }) }
  const doDia = escalaDoDia({ ...noPosto, lotacao, regime })
  const jaEstao = new Set([...doDia.escalados, ...doDia.outros].map(({ funcionarioId }) => funcionarioId))
  // Quem cobre um posto sem escala publicada só consta do turno dele.
  const cobrem = quemEstaNoTurno(noPosto).filter(({ funcionarioId }) => !jaEstao.has(funcionarioId))
  return {
    escalados: doDia.escalados.filter(pode).map(pessoa => ({ ...candidato(pessoa), escalado: true })),
    outros: [...cobrem, ...doDia.outros].filter(pode).map(candidato),
    motivo: doDia.motivo,
  }
}
