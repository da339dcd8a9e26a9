import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { PartesDe } from '@nuvem/comum/colecoes'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import type { LancamentoDaPrevia } from '../tipos'
import { travaDoMes } from '../travaDoMes'
import { lerFechamentos } from './lerFechamentos'

/**
 * A diferença de um mês pago já conta como acertada. Se ficasse na folha da empresa antiga, que já não paga a pessoa, nunca se
 * pagaria nem descontaria. O que se lançou à mão fica lá, e o checkup diz quem é.
 */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!depois && antes.empresaId !== depois.empresaId,
  async executar({ ambiente, id }, { banco }) {
    const colecao = caminhoDaColecao(ambiente, 'lancamentos_previa')
    await banco.transacao(async t => {
      const ficha = await t.ler<Funcionario>(`${caminhoDaColecao(ambiente, 'funcionarios')}/${id}`)
      if (!ficha) return
      const lancamentos = await t.buscar<LancamentoDaPrevia>(colecao, { filtros: [['funcionarioId', '==', id]] })
      const ficaram = lancamentos.flatMap(({ id, origem, situacao, competencia, empresaId }) => {
        const deAgora = empresaNoMes(ficha, competencia)
        const saiDela = origem === 'diferenca' && situacao === 'ativo' && !!empresaId && !!deAgora
        return saiDela && deAgora !== empresaId ? { id, competencia, empresaId, deAgora } : []
      })
      const meses = ficaram.map(({ competencia }) => competencia)
      const empresas = ficaram.flatMap(({ empresaId, deAgora }) => [empresaId, deAgora])
      const mesFechado = travaDoMes(await lerFechamentos(t, ambiente, meses, empresas))
      for (const { id: qual, competencia, empresaId, deAgora } of ficaram)
        if (![empresaId, deAgora].some(empresa => mesFechado(competencia, empresa, id)))
          t.atualizar(`${colecao}/${qual}`, { empresaId: deAgora } satisfies PartesDe<'lancamentos_previa'>)
    })
  },
})
