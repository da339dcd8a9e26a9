import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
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
    const semLinhas = juntarAderencias(periodo, [], agoraMs)
    if (!semLinhas.dias.length) return semLinhas

    const todas = await banco.buscar<Ronda>(`${raiz}/rondas`)
    const deBase = todas.filter(
      ronda => ehPontoBase(ronda) && estaAoAlcance('rondas', ator, { id: ronda.id, dados: { ...ronda } }),
    )
    const alvos = [
      ...deBase.map(ronda => ({ id: ronda.id, rondas: [ronda] })),
      ...(await rondasApagadas(banco, raiz, todas)).map(id => ({ id, rondas: [] })),
    ]
    const alcancaAExecucao = (execucao: ExecucaoRonda) =>
      estaAoAlcance('rondas_execucoes', ator, { id: execucao.id, dados: { ...execucao } })
    const linhas = await emFatias(alvos, async ({ id, rondas }) => {
      const execucoes = await lerExecucoesDaRonda(banco, raiz, id, semLinhas.periodo)
      // De uma ronda que mudou de posto contam todas as noites; de uma apagada, só se sabe de quem era cada uma.
      const contam = rondas.length ? execucoes : execucoes.filter(alcancaAExecucao)
      return aderenciaDoBaseamento({ periodo, rondas, execucoes: contam, agoraMs }).linhas
    })
    return juntarAderencias(periodo, linhas.flat(), agoraMs)
  },
})
