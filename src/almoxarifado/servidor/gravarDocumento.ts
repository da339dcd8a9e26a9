import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { horaAceita } from '@/data/offline/horaDoAparelho'
import { permissaoDoMovimento } from '@/sessao/permissoes/acoes'
import type { JaGravado } from '../saldos/chamarAlmoxarifado'
import { instanteDoNegocio } from '../saldos/instante'
import { mesmoPedido } from '../saldos/mesmoPedido'
import type { DocumentoDoAlmoxarifado, DocumentoParaGravar } from '../tiposDoMaterial'
import { exigirPermissao } from './acao'
import { conferirDestino, conferirDestinoNoDia, PESSOA_APAGADA } from './destino'
import { type DeOutraPessoa, escreverDocumento, MesaDoEstoque, prepararDocumento } from './mesaDoEstoque'
import {
  acharRequisicao,
  atenderComAtraso,
  atenderRequisicao,
  comOQueEraDela,
  conferirAtendimento,
  fraseDeQuemSaiu,
  lerRequisicao,
} from './requisicaoNaMesa'

/** Sem nada que mostre quem recebeu. */
export function semProva({
  assinatura,
  confirmacaoFacial,
  fotoComprovacao,
  assinadoPeloRosto,
  ...pedido
}: DocumentoParaGravar): DocumentoParaGravar {
  return { ...pedido, observacao: null }
}

interface PorLancar {
  quem: DeOutraPessoa
  /** A hora do aparelho, aceita quando o documento chegou. */
  quando: string
  /** O que mais se confere e se grava com ele. */
  junto: (t: Transacao) => Promise<void>
}

/**
 * O que o cadastro de hoje recusaria não recusa o que esperou pela rede, e diz quando foi: o material já mudou de mãos, e
 * recusá-lo deitaria fora a assinatura.
 */
export async function gravarDocumento(
  contexto: Contexto,
  pedido: DocumentoParaGravar,
  porLancar?: PorLancar,
): Promise<DocumentoDoAlmoxarifado> {
  const { banco, ator } = contexto
  exigirPermissao(ator, permissaoDoMovimento(pedido.tipo)!)
  const pedeDestino = pedido.tipo === 'saida' || pedido.tipo === 'devolucao'
  const quando = porLancar?.quando ?? (pedido.quando && instanteDoNegocio(horaAceita(pedido.quando, new Date())))
  const pedidoAQuem = pedeDestino ? pedido.destino : null
  const destino =
    pedidoAQuem &&
    (await (quando
      ? conferirDestinoNoDia(contexto, pedidoAQuem, quando.slice(0, 10))
      : conferirDestino(contexto, pedidoAQuem)))
  const { fornecedorId } = pedido
  const fornecedor = fornecedorId
    ? await banco.ler<{ nome?: string }>(`orgs/${ator.orgId}/fornecedores/${fornecedorId}`)
    : null

  return banco.transacao(async t => {
    await porLancar?.junto(t)
    const mesa = new MesaDoEstoque(t, contexto)
    const documentoId = pedido.chaveIdempotencia
    const jaGravado = await t.ler<DocumentoDoAlmoxarifado>(`${mesa.raiz}/almox_documentos/${documentoId}`)
    if (jaGravado) {
      // A ficha de quem recebeu pode ter sido juntada a outra depois de ele entrar.
      const destinos = [pedido.destino, destino?.destino ?? null]
      // A resposta de antes se perdeu, e a pessoa pode ter mudado o carrinho: dizer que deu certo esconderia a diferença.
      if (!destinos.some(um => mesmoPedido({ ...pedido, destino: um }, jaGravado)))
        throw recusa(
          `O documento ${jaGravado.numero} já foi gravado com o que estava aqui antes. Confira-o e, se for preciso, estorne-o antes de gravar de novo.`,
          { jaGravado: { id: documentoId, numero: jaGravado.numero } satisfies JaGravado },
        )
      return jaGravado
    }
    const { requisicaoId } = pedido
    const requisicao = requisicaoId ? await (quando ? acharRequisicao : lerRequisicao)(mesa, requisicaoId) : null
    const jaSaiu = requisicao && (await fraseDeQuemSaiu(mesa, requisicao))
    if (!quando) recusarSe(jaSaiu)
    const conferido = destino?.destino === PESSOA_APAGADA ? semProva(pedido) : pedido
    const pronto = await prepararDocumento(mesa, documentoId, {
      ...conferido,
      destino: destino && { ...destino, ...(jaSaiu && { paraConferir: jaSaiu }) },
      fornecedorNome: fornecedor?.nome ?? null,
      ...porLancar?.quem,
      ...(quando && { quando }),
    })
    if (requisicao && !quando) conferirAtendimento(requisicao, pronto)
    const atendida = requisicao ?? (pronto.requisicaoId ? await acharRequisicao(mesa, pronto.requisicaoId) : null)
    const completo = atendida ? comOQueEraDela(atendida, pronto) : pronto
    const documento = escreverDocumento(
      mesa,
      requisicao && quando ? atenderComAtraso(requisicao, completo, pedido.destino) : completo,
      conferido.assinatura?.dataUrl,
    )
    if (atendida) atenderRequisicao(mesa, atendida, documento)
    mesa.guardarSaldos()
    return documento
  })
}
