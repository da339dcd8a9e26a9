import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { PartesDe } from '@nuvem/comum/colecoes'
import type { Filtro } from '@nuvem/comum/consulta'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '../../folhaFechada'
import { lerFechamentos } from '../../lancamentos/servidor/lerFechamentos'
import type { LancamentoDaPrevia } from '../../lancamentos/tipos'
import { travaDoMes } from '../../lancamentos/travaDoMes'
import { contratoSeguinte } from '../../rescisao/noContratoDaSaida'
import { COLECAO_RESCISOES, type Rescisao, rescisaoAcertada } from '../../rescisao/rescisaoConfirmada'
import { lancamentosNoTermo } from '../../rescisao/verbasDoMes'

/**
 * Pago o acerto da saída, ou concluído o que não deixa nada a pagar, de cada diferença vale o que ele fez: a que se lançou sem se
 * refazer o termo volta a dever-se, e a que ele levou está paga, ainda que entretanto se tenha cancelado. A quem foi reintegrado com o
 * dinheiro já a caminho paga-a a folha, enquanto a reintegração não se desfizer.
 */
export default gatilho<Rescisao>({
  colecao: COLECAO_RESCISOES,
  quando: ({ antes, depois }) =>
    !!depois &&
    rescisaoAcertada(depois) &&
    (!antes || !rescisaoAcertada(antes) || (!!antes.reintegracao && !depois.reintegracao)),
  async executar({ ambiente, id }, { banco }) {
    const colecao = (nome: string) => caminhoDaColecao(ambiente, nome)
    await banco.transacao(async t => {
      const rescisao = await t.ler<Rescisao>(`${colecao(COLECAO_RESCISOES)}/${id}`)
      const ficha = rescisao && (await t.ler<Funcionario>(`${colecao('funcionarios')}/${rescisao.funcionarioId}`))
      if (!ficha || !rescisaoAcertada(rescisao)) return
      const dela: Filtro = ['funcionarioId', '==', ficha.id]
      const seguinte = contratoSeguinte(ficha, rescisao.dtDeslig) ?? '9999-12'
      const lancamentos = await t.buscar<LancamentoDaPrevia>(colecao('lancamentos_previa'), { filtros: [dela] })
      const noTermo = lancamentosNoTermo(rescisao)
      // O que o termo levou é dele, ainda que a pessoa tenha voltado nesse mês.
      const diferencas = lancamentos.filter(
        ({ id: qual, origem, competencia: mes }) =>
          origem === 'diferenca' &&
          (noTermo.includes(qual) || (mes >= rescisao.dtDeslig.slice(0, 7) && mes < seguinte.slice(0, 7))),
      )
      if (!diferencas.length) return
      const meses = [...new Set(diferencas.map(({ competencia }) => competencia))]
      const folhas = await t.buscar<LinhaGuardada<LinhaDaFolhaFechada>>(colecao(FOLHA_COM_LINHAS.linhas), {
        filtros: [dela, ['competencia', 'in', meses]],
      })
      const naFolha = folhas.flatMap(({ linha }) => linha.r.lancamentos.map(lancado => lancado.id))
      const empresas = diferencas.map(({ empresaId }) => empresaId)
      const fechou = travaDoMes(rescisao.reintegracao ? await lerFechamentos(t, ambiente, meses, empresas) : [])
      for (const { id: qual, situacao, competencia, empresaId = '' } of diferencas) {
        if (rescisao.reintegracao && !fechou(competencia, empresaId, ficha.id)) continue
        const caminho = `${colecao('lancamentos_previa')}/${qual}`
        if (situacao === 'cancelado' && noTermo.includes(qual))
          t.atualizar(caminho, { situacao: 'ativo' } satisfies PartesDe<'lancamentos_previa'>)
        if (situacao === 'ativo' && ![...noTermo, ...naFolha].includes(qual))
          t.atualizar(caminho, {
            situacao: 'cancelado',
            canceladoEm: agoraEmISO(),
            canceladoPor: 'Sistema',
            motivoCancelamento: 'O acerto da saída fez-se sem ele',
          } satisfies PartesDe<'lancamentos_previa'>)
      }
    })
  },
})
