import { noServidor } from '@nuvem/cliente/funcoes'
import { clienteDeAssinaturas } from '@/assinaturas/cliente'
import { caminhoDoRascunho, novoIdLocal } from '@/assinaturas/envelope/pedido'
import type { Funcionario } from '@/cadastro/tipos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { pdfDoDocumentoComLugares } from '@/data/pdf/pdfDoDocumento'
import { registrarNaTrilha } from '@/data/trilha/registrar'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { CartaDeApresentacao } from '../../tipos'
import { papelDaCarta } from '../papelDaCarta'
import { lugaresDaCarta, planoPadraoDaCarta } from './planoDaCarta'
import { type OpcoesDaCarta, rascunhoDaCarta } from './rascunhoDaCarta'

const marcarCartaEnviada = noServidor<typeof import('../servidor/marcarCartaEnviadaParaAssinar.funcao')>(
  'marcarCartaEnviadaParaAssinar',
)

interface Envio extends OpcoesDaCarta {
  carta: CartaDeApresentacao
  ficha: Funcionario
  marca: MarcaDoPapel
  orgId: string
  uid: string
  /** A mesma, quando se tenta de novo o mesmo envio: a resposta que se perdeu não faz nascer um segundo documento. */
  chave: string
}

export type DesfechoDaCarta = { ok: true; envelopeId: string; aviso?: string } | { ok: false; motivo: string }

async function marcar(cartaId: string, envelopeId: string): Promise<string | undefined> {
  try {
    await marcarCartaEnviada({ cartaId, envelopeId })
    registrarNaTrilha({
      acao: 'alteracao',
      colecao: 'cartas_apresentacao',
      docId: cartaId,
      antes: {},
      depois: { assinatura: { envelopeId } },
    })
  } catch (erro) {
    console.warn('[cartas] a carta foi para assinar, mas não ficou marcada', erro)
    return `Mas a carta não ficou marcada como enviada (${mensagemDeErro(erro, 'marcar a carta', 'gravação recusada')}) — acompanhe pelo menu Assinaturas e não mande de novo.`
  }
}

/** Nunca lança. */
export async function enviarCartaParaAssinar(envio: Envio): Promise<DesfechoDaCarta> {
  const { carta, marca, orgId, uid, empresa, chave } = envio
  const arquivoId = novoIdLocal('carta')
  const idDaEmpresa = novoIdLocal('e')
  const caminho = caminhoDoRascunho(orgId, uid, arquivoId)
  const plano = envio.plano ?? planoPadraoDaCarta(empresa, idDaEmpresa)
  try {
    const capacidades = envio.capacidades ?? (await clienteDeAssinaturas.capacidades())
    const pedido = { ...envio, capacidades, plano, arquivoId, idDaEmpresa, caminho }
    const ensaio = rascunhoDaCarta(pedido)
    if ('problemas' in ensaio) return { ok: false, motivo: ensaio.problemas.join(' ') }
    const lugaresEletronicos = lugaresDaCarta(plano, { colaborador: carta.pessoa.nome, empresa }).map(
      ({ lugar }) => lugar,
    )
    const { blob, lugares } = await pdfDoDocumentoComLugares(papelDaCarta(carta, { marca, lugaresEletronicos }))
    const pronto = rascunhoDaCarta({ ...pedido, lugares })
    if ('problemas' in pronto) return { ok: false, motivo: pronto.problemas.join(' ') }
    const { envelopeId } = await clienteDeAssinaturas.enviar([{ caminho, pdf: blob }], pronto.rascunho, chave)
    const aviso = await marcar(carta.id, envelopeId)
    return aviso ? { ok: true, envelopeId, aviso } : { ok: true, envelopeId }
  } catch (erro) {
    return { ok: false, motivo: mensagemDeErro(erro, 'enviar a carta', 'falha desconhecida ao enviar') }
  }
}
