/*
 * Every day at 3:30, walks orgs page by page and recounts each environment's space in turn.
 */
import { recontarEspaco } from '../../servidor/arquivos/espaco'
import { rotina } from '../../servidor/funcoes/funcao'

export default rotina({
  quando: '30 3 * * *',
  async executar({ banco }) {
    for await (const ambientes of banco.paginas('orgs')) for (const { id } of ambientes) await recontarEspaco(banco, id)
  },
})
