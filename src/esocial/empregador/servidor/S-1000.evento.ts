import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { RecusaDoEsocial } from '../../pendencia'
import { type EntradaDoEmpregador, entradaDoEmpregador, montarS1000 } from '../empregador'
import { rascunhoDaTabela } from './rascunhoDaTabela'

export default tipoDeEvento<EntradaDoEmpregador>({
  montar: montarS1000,
  async preparar({ empresa, ambiente }) {
    const entrada = entradaDoEmpregador(empresa)
    if (!entrada) throw new RecusaDoEsocial(`${empresa.nome} é filial: o S-1000 é o da matriz.`)
    // O que o sistema anterior mandou está na produção: o ambiente de teste do governo começa vazio.
    const jaNoGoverno = entrada.jaNoGoverno && ambiente !== 'restrita'
    return {
      ...rascunhoDaTabela({ ...entrada, jaNoGoverno }, empresa.nome),
      operacao: jaNoGoverno ? 'alteracao' : 'inclusao',
    }
  },
})
