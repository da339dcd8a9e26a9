import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { fechadaEmPara } from '../../diferencas/recados'
import { deixarRecado } from '../../diferencas/servidor/deixarRecado'
import { pedirRevisao } from '../../diferencas/servidor/pedirRevisao'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../../folhaFechada'

/**
 * Manda ao painel de diferenças quem o gatilho das mudanças não tem como ver: o que se gravou enquanto a conta era
 * feita, quem ficou com a linha antiga, quem já recebeu por fora o que a linha nova traz e quem, no mês seguinte já
 * pago, teve descontado o que sobrava antes da correção.
 */
export default gatilho<CabecalhoDaFolha>({
  colecao: FOLHA_COM_LINHAS.colecao,
  quando: ({ antes, depois }) => !!depois && depois.linhasGuardadas?.versao !== antes?.linhasGuardadas?.versao,
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    if (!depois) return
    const { quemRever, quemFoiCobradoPeloQueSobrava } = await import('./quemRever')
    const fechou = (pessoa: string) => !antes || fechadaEmPara(antes, pessoa) !== fechadaEmPara(depois, pessoa)
    // Quem fecha de novo uma pessoa só não refaz a conta das outras.
    const leitura = antes?.fechadaEm === depois.fechadaEm ? null : depois.leituraDaConta
    const { competencia, pagaDesde } = depois
    // Um recado só vale se for mais novo que o fechamento.
    const depoisDeFechar = (pessoa: string) => Date.parse(fechadaEmPara(depois, pessoa)) + 1
    const { aDizer, aQuemSeDeve } = await quemRever(banco, ambiente, { id, pagaDesde }, fechou, leitura)
    for (const funcionarioId of aDizer) {
      const ultimaMudancaEm = new Date(depoisDeFechar(funcionarioId)).toISOString()
      await deixarRecado(banco, ambiente, { competencia, funcionarioId, ultimaMudancaEm })
    }
    // A revisão não repete o que já se disse não ser erro, e tira o recado a quem deixe de ter o que acertar.
    if (aQuemSeDeve.length) {
      const pedidoEm = new Date(Math.max(em.getTime(), ...aQuemSeDeve.map(depoisDeFechar)))
      await pedirRevisao(banco, ambiente, [competencia], { em: pedidoEm, pessoas: aQuemSeDeve })
    }
    for (const recado of await quemFoiCobradoPeloQueSobrava(banco, ambiente, id, fechou))
      await deixarRecado(banco, ambiente, { ...recado, ultimaMudancaEm: fechadaEmPara(depois, recado.funcionarioId) })
  },
})
