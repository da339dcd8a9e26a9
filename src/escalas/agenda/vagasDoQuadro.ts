import type { ResumoDasVagas } from '../tipos'
import type { LinhaDoQuadro } from './quadro'

/** As vagas de um quadro, do posto que mais precisa ao que menos. */
export function vagasDoQuadro(linhas: readonly LinhaDoQuadro[]): Pick<ResumoDasVagas, 'porPosto' | 'totalVagos'> {
  const porPosto = linhas
    .filter(({ vagos }) => vagos > 0)
    .map(({ posto, vagos }) => ({ postoId: posto.id, nome: posto.nome, vagos }))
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
