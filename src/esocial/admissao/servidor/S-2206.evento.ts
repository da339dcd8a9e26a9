/*
 * Prepares the S-2206 by setting the contract on the day of the change against that of the
 * vespera, comparing only what contratoAlteravel selects.
 */
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import {
  contratoAlteravel,
  type EntradaDaAlteracaoContratual,
  entradaDaAlteracaoContratual,
  montarS2206,
} from '../alteracoes'
import { abrirAlteracao } from './alteracao'
import { cadastroDaPessoa } from './cadastroDaPessoa'

export default tipoDeEvento<EntradaDaAlteracaoContratual>({
  montar: montarS2206,
  depoisDeAceito: 'retifica',
  async preparar(pedido, mesa) {
    const { ficha, dia, vespera, rascunho } = await abrirAlteracao('S-2206', pedido, mesa)
    const antes = vespera?.contrato
    // Read for the day of the alteration, which may not be today.
    const cadastro = await cadastroDaPessoa(mesa, ficha, pedido.empresa, dia)
    const entrada = entradaDaAlteracaoContratual(ficha, cadastro, dia, antes)
    return rascunho(entrada, antes && contratoAlteravel(antes), contratoAlteravel(entrada.contrato))
  },
})
