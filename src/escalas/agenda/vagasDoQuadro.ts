import type { ResumoDasVagas, VagasNoHorario } from '../tipos'
import type { LinhaDoQuadro } from './quadro'

const horariosDasVagas = ({ celulas }: LinhaDoQuadro): VagasNoHorario[] =>
  celulas
    .flatMap(({ cobertura }) => cobertura)
    .filter(({ vago }) => vago > 0)
    .map(({ horaInicio, horaFim, vago }) => ({
      horario: horaInicio && horaFim ? `${horaInicio}–${horaFim}` : '',
      vagos: vago,
    }))

/** As vagas de um quadro, do posto que mais precisa ao que menos. */
export function vagasDoQuadro(linhas: readonly LinhaDoQuadro[]): Pick<ResumoDasVagas, 'porPosto' | 'totalVagos'> {
  const porPosto = linhas
    .filter(({ vagos }) => vagos > 0)
    .map(linha => ({
      postoId: linha.posto.id,
      nome: linha.posto.nome,
      vagos: linha.vagos,
      horarios: horariosDasVagas(linha),
    }))
    .sort((a, b) => b.vagos - a.vagos)
  return { porPosto, totalVagos: porPosto.reduce((total, { vagos }) => total + vagos, 0) }
}

/** O resumo de todos os postos e os de cada um, como se guardam. */
export const resumosAGuardar = (resumo: Omit<ResumoDasVagas, 'id'>): ResumoDasVagas[] => [
  { ...resumo, id: resumo.data },
  ...resumo.porPosto.map(posto => ({
    ...resumo,
    id: `${resumo.data}_${posto.postoId}`,
    postoId: posto.postoId,
    porPosto: [posto],
    totalVagos: posto.vagos,
  })),
]
