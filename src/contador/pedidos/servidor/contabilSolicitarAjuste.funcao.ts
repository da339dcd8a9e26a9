import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { temPapel } from '@/sessao/permissoes/ator'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { lerEmpresa } from '../../servidor/empresaDaCentral'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { marcaDoAmbiente } from '../../trava/servidor/registrosDaCentral'
import { rotuloDoQueSePede, validarPedidoDeAjuste } from '../pedidoDeAjuste'
import { SOLICITACOES, type SolicitacaoDeAjuste } from '../solicitacao'

const texto = z.string().default('')

export default funcaoDaCentral({
  entrada: z.object({ empresaId: texto, chave: texto, tela: texto, valorSugerido: texto, motivo: texto }),
  quem: ator => temPapel(ator, ...EQUIPE),
  async executar(entrada, contexto) {
    const { banco, ator } = contexto
    const conferido = validarPedidoDeAjuste(entrada, rotuloDoQueSePede)
    if (!conferido.ok) throw recusa(conferido.erro)
    const { pedido, rotulo } = conferido
    const empresa = await lerEmpresa(contexto, pedido.empresaId)
    if (!(await marcaDoAmbiente(banco, ator.orgId)).acesso)
      throw recusa('A Central está desligada: não há contador para receber o pedido.')
    const solicitacaoId = novoId()
    const criadaEm = agoraEmISO()
    const lote = banco.lote().criar(`orgs/${ator.orgId}/${SOLICITACOES}/${solicitacaoId}`, {
      ...pedido,
      rotulo,
      criadaEm,
      empresaNome: empresa.nome,
      situacao: 'aberta',
      pedidoPorUid: ator.uid,
      pedidoPorNome: ator.nome,
      conversa: [{ de: 'quem_pediu', nome: ator.nome, em: criadaEm, texto: pedido.motivo }],
    } satisfies Omit<SolicitacaoDeAjuste, 'id'>)
    anotarNaCentral(lote, ator, { acao: 'pedir-ajuste', empresaId: empresa.id, alvo: rotulo, porque: pedido.motivo })
    await banco.escrever(lote)
    return { solicitacaoId }
  },
})
