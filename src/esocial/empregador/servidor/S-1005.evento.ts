import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { type EntradaDoEstabelecimento, entradaDoEstabelecimento, montarS1005 } from '../estabelecimento'
import { rascunhoDaTabela } from './rascunhoDaTabela'

export default tipoDeEvento<EntradaDoEstabelecimento>({
  montar: montarS1005,
  preparar: async ({ empresa }) => rascunhoDaTabela(entradaDoEstabelecimento(empresa), empresa.nome),
})
