/*
 * Every fifteen minutes, creates the environment's fiscal catalogue from the defaults if it has
 * none; an existing document is left as it is.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { documentoDoCatalogo } from '../catalogo/documentoDoCatalogo'
import { lerServicosFiscais } from '../lerServicosFiscais'

export default rotinaPorAmbiente({
  quando: '*/15 * * * *',
  executar: ({ ambiente }, { banco }) =>
    banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/config/servicos_fiscais`
      if (!(await t.ler(caminho))) t.criar(caminho, documentoDoCatalogo(lerServicosFiscais(null)))
    }),
})
