/*
 * Builds the usage rows of visit routes from their executions, with the stops completed and the
 * distance measured both by GPS and by the dashboard readings. Each row is computed on its own,
 * and the list then comes out with the oldest start first.
 */
import { paraMs } from '@/data/calendario/fuso'
import type { LeitorDasRotas } from '@/frota/usos/rotasDoUso'
import { type ExecucaoVisita, visitaCompleta } from './visitar/visitaEstado'
import { kmDaRota } from './visitar/visitaFrota'
import { kmEntrePaineis, lerPainelDaRota } from './visitar/visitaPainel'

/** Quem trocou de carro a meio da rota andou o resto com outro. */
const comEsteCarro = ({ trilha, veiculo }: ExecucaoVisita): Pick<ExecucaoVisita, 'trilha'> => {
  const desde = paraMs(veiculo?.ligadoEm)
  // With no link time the limit falls to 0 and the whole trail counts. With one, earlier points
  // are dropped, and so is a point whose time comes back null, because it counts as 0.
  return { trilha: Array.isArray(trilha) ? trilha.filter(({ em }) => (paraMs(em) ?? 0) >= (desde ?? 0)) : [] }
}

export const rotasDoUso: LeitorDasRotas = execucoes =>
  execucoes
    .map(execucao => {
      const visitas = execucao.visitas ?? []
      const painelInicio = lerPainelDaRota(execucao.painelInicio)
      const painelFim = lerPainelDaRota(execucao.painelFim)
      return {
        execId: execucao.id,
        rotaNome: execucao.rotaNome || 'Rota de visitas',
        data: execucao.data,
        supervisorNome: execucao.supervisorNome,
        iniciadaEm: execucao.iniciadaEm,
        finalizadaEm: execucao.finalizadaEm || null,
        postos: visitas.length,
        postosCompletos: visitas.filter(visitaCompleta).length,
        kmGps: kmDaRota(comEsteCarro(execucao)),
        painelInicio,
        painelFim,
        kmPainel: kmEntrePaineis(painelInicio, painelFim),
      }
    })
    .sort((a, b) => Number(a.iniciadaEm > b.iniciadaEm) - Number(a.iniciadaEm < b.iniciadaEm))
