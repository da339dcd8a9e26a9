/*
 * Opens an adjustment request for a member of the team. The input is validated first, then the
 * company is read, and the request is refused if the Central is off or no accountant answers for
 * that company, since nobody could reply to it. Only after these checks is the batch filled and
 * written.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { marcaDoAmbiente } from '@/data/contador/servidor/publicados'
import { temPapel } from '@/sessao/permissoes/ator'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { responsaveisDaEmpresa } from '../../convidar/servidor/responsaveisDaEmpresa'
import { lerEmpresa } from '../../servidor/empresaDaCentral'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { rotuloDoQueSePede, validarPedidoDeAjuste } from '../pedidoDeAjuste'
import { abrirPedido } from './abrirPedido'

/**
 * A missing field becomes an empty string, so it reaches the validator and its phrases instead of
 * failing in the schema.
 */
const texto = z.string().default('')

export default funcaoDaCentral({
  entrada: z.object({ empresaId: texto, chave: texto, tela: texto, valorSugerido: texto, motivo: texto }),
  quem: ator => temPapel(ator, ...EQUIPE),
  async executar(entrada, contexto) {
    const { banco, ator } = contexto
    const conferido = validarPedidoDeAjuste(entrada, rotuloDoQueSePede)
    if (!conferido.ok) throw recusa(conferido.erro)
    // From here on the validated `pedido` replaces the raw input, and the label stored is the one
    // the validator returned, not something sent by the client.
    const { pedido, rotulo } = conferido
    const empresa = await lerEmpresa(contexto, pedido.empresaId)
    if (!(await marcaDoAmbiente(banco, ator.orgId)).acesso)
      throw recusa('A Central está desligada: não há contador para receber o pedido.')
    if (!(await responsaveisDaEmpresa(banco, ator.orgId, empresa.id)).length)
      throw recusa('Nenhum contador atende esta empresa agora: peça ao administrador que convide um.')
    const lote = banco.lote()
    const solicitacaoId = abrirPedido(lote, ator, empresa, { ...pedido, rotulo })
    await banco.escrever(lote)
    return { solicitacaoId }
  },
})
