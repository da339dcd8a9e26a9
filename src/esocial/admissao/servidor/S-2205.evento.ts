/*
 * Prepares the S-2205 by setting the personal data of the ficha against those of the vespera. The
 * entrada goes whole into the rascunho, while only the part that dadosAlteraveis selects is
 * compared.
 */
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import {
  dadosAlteraveis,
  type EntradaDaAlteracaoCadastral,
  entradaDaAlteracaoCadastral,
  montarS2205,
} from '../alteracoes'
import { abrirAlteracao } from './alteracao'

export default tipoDeEvento<EntradaDaAlteracaoCadastral>({
  montar: montarS2205,
  depoisDeAceito: 'retifica',
  async preparar(pedido, mesa) {
    const { ficha, dia, vespera, primeiraDaqui, rascunho } = await abrirAlteracao('S-2205', pedido, mesa)
    const entrada = { ...entradaDaAlteracaoCadastral(ficha, pedido.empresa.id, dia), primeiraDaqui }
    // Without a vespera this stays undefined, and rascunho receives no earlier side.
    const antes = vespera?.trabalhador
    return rascunho(entrada, antes && dadosAlteraveis(antes), dadosAlteraveis(entrada.trabalhador))
  },
})
