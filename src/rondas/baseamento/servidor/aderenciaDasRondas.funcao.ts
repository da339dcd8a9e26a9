/*
 * Computes how well each ronda was kept to over a requested period, limited to what the caller may
 * see. Input dates and the 'rondas' permission are checked first, then each ronda has its
 * executions read and reduced to rows on its own. Only those rows are kept and merged at the end.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { type ComPassado, naData } from '@/data/passado/passado'
import { emFatias } from '@/data/trabalho/emFatias'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { ehPontoBase } from '../../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { type AderenciaDoBaseamento, aderenciaDoBaseamento, juntarAderencias } from '../aderencia'
import { lerExecucoesDaRonda, rondasApagadas } from './execucoesPorRonda'

const dia = z.string().refine(ehDiaIso)

/** Ronda por ronda: as trilhas de um mês inteiro não cabem na memória, nem passariam pela rede até a página. */
export default funcao({
  entrada: z.object({ de: dia, ate: dia }),
  quem: ({ role, permissoes, isSuperAdmin }) => podeAbrir(role, 'rondas', permissoes, isSuperAdmin),
  async executar(periodo, { banco, ator }): Promise<AderenciaDoBaseamento> {
    const raiz = `orgs/${ator.orgId}`
    const agoraMs = Date.now()
    // Joining an empty list settles the period first: a reversed one, such as 2025-01-01 to
    // 2024-03-04, yields no days and returns before any read.
    const semLinhas = juntarAderencias(periodo, [], agoraMs)
    if (!semLinhas.dias.length) return semLinhas

    const todas = await banco.buscar<Ronda>(`${raiz}/rondas`)
    const alcanca = (id: string, { clienteId, postoId }: Pick<Ronda, 'clienteId' | 'postoId'>) =>
      estaAoAlcance('rondas', ator, { id, dados: { clienteId, postoId } })
    // A ronda that changed client or post passes if its present or any earlier state is within
    // reach; the row filter below then drops the rows of the others.
    const foiDoAlcance = (ronda: Ronda & ComPassado) =>
      [ronda, ...(ronda.anteriores ?? []).map(({ ate }) => naData(ronda, ate))].some(uma => alcanca(ronda.id, uma))
    const deBase = todas.filter(ronda => ehPontoBase(ronda) && foiDoAlcance(ronda))
    // Deleted rondas have only an id left, so their reach is judged on each execution instead.
    const alvos = [
      ...deBase.map(ronda => ({ id: ronda.id, rondas: [ronda] })),
      ...(await rondasApagadas(banco, raiz, todas)).map(id => ({ id, rondas: [] })),
    ]
    const alcancaAExecucao = (execucao: ExecucaoRonda) =>
      estaAoAlcance('rondas_execucoes', ator, { id: execucao.id, dados: { ...execucao } })
    const linhas = await emFatias(alvos, async ({ id, rondas }) => {
      const execucoes = await lerExecucoesDaRonda(banco, raiz, id, semLinhas.periodo)
      if (!rondas.length)
        return aderenciaDoBaseamento({ periodo, rondas, execucoes: execucoes.filter(alcancaAExecucao), agoraMs }).linhas
      return aderenciaDoBaseamento({ periodo, rondas, execucoes, agoraMs }).linhas.filter(linha => alcanca(id, linha))
    })
    return juntarAderencias(periodo, linhas.flat(), agoraMs)
  },
})
