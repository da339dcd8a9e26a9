import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { fechadaEmPara } from '../../diferencas/recados'
import { deixarRecado } from '../../diferencas/servidor/deixarRecado'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../../folhaFechada'

/**
 * Manda ao painel de diferenças quem o gatilho das mudanças não tem como ver: o que se gravou enquanto a conta era
 * feita, quem ficou com a linha antiga, quem já recebeu por fora o que a linha nova traz e quem, no mês seguinte já
 * pago, teve descontado o que sobrava antes da correção.
 */
export default gatilho<CabecalhoDaFolha>({
  colecao: FOLHA_COM_LINHAS.colecao,
  quando: ({ antes, depois }) => !!depois && depois.linhasGuardadas?.versao !== antes?.linhasGuardadas?.versao,
  async executar({ ambiente, id, antes, depois }, { banco }) {
    if (!depois) return
    const { quemRever, quemFoiCobradoPeloQueSobrava } = await import('./quemRever')
    const fechou = (pessoa: string) => !antes || fechadaEmPara(antes, pessoa) !== fechadaEmPara(depois, pessoa)
    // Quem fecha de novo uma pessoa só não refaz a conta das outras.
    const leitura = antes?.fechadaEm === depois.fechadaEm ? null : depois.leituraDaConta
    for (const funcionarioId of await quemRever(banco, ambiente, id, fechou, leitura)) {
      // Um recado só vale se for mais novo que o fechamento.
      const ultimaMudancaEm = new Date(Date.parse(fechadaEmPara(depois, funcionarioId)) + 1).toISOString()
      await deixarRecado(banco, ambiente, { competencia: depois.competencia, funcionarioId, ultimaMudancaEm })
    }
    for (const recado of await quemFoiCobradoPeloQueSobrava(banco, ambiente, id, fechou))
      await deixarRecado(banco, ambiente, { ...recado, ultimaMudancaEm: fechadaEmPara(depois, recado.funcionarioId) })
  },
})
