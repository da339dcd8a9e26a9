import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import type { FormularioDaCarta } from './validarCarta'

type Horario = Pick<FormularioDaCarta, 'horario' | 'escala'>

/** O que a escala diz de quem já é do posto; nada, para quem lá vai pela primeira vez. */
export function horarioNoPosto(lotacoes: readonly Lotacao[], postoId: string): Horario {
  const lotacao = lotacoes.find(uma => uma.postoId === postoId && lotacaoEmVigor(uma))
  const { horaEntrada, horaSaida, tipoJornada = '' } = lotacao ?? {}
  return { horario: horaEntrada && horaSaida ? `${horaEntrada} às ${horaSaida}` : '', escala: tipoJornada }
}

/** Ao trocar de posto, o que se escreveu à mão fica; o que veio da escala do outro não serve neste. */
export function aoTrocarDePosto(
  { horario, escala, postoId }: Horario & { postoId: string },
  lotacoes: readonly Lotacao[],
  novo: string,
): Horario {
  const [antes, agora] = [horarioNoPosto(lotacoes, postoId), horarioNoPosto(lotacoes, novo)]
  return {
    horario: horario === antes.horario ? agora.horario : horario,
    escala: escala === antes.escala ? agora.escala : escala,
  }
}
