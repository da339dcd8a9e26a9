/*
 * Runs the automatic linking daily at 2:40 for each company, one transaction apiece, respecting
 * people's decisions. gravar gets no author here, so these changes leave no entry in the trail.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { ligarSozinho } from './ligarSozinho'
import { TabelaDaEmpresa } from './tabelaDaEmpresa'

export default rotinaPorAmbiente({
  quando: '40 2 * * *',
  async executar({ ambiente }, { banco }) {
    for (const { id } of await banco.buscar(caminhoDaColecao(ambiente, 'empresas')))
      await banco.transacao(async t => {
        const tabela = await TabelaDaEmpresa.ler(t, ambiente, id)
        ligarSozinho(tabela)
        tabela.gravar()
      })
  },
})
