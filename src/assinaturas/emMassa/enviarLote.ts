import { sha256Hex } from '@/data/texto/sha256'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { clienteDeAssinaturas } from '../cliente'
import type { ProblemaDaPlanilha } from '../contatos/planilhaDeContatos'
import { chavesDaPessoa } from '../envelope/guarda'
import { mensagemDoServidorDeAssinaturas } from '../envelope/mensagemDoServidor'
import type { PessoaDoEnvio } from '../tipos'
import type { ConferenciaDoDestinatario } from './conferirDestinatarios'
import { type DocumentosDoLote, montarDocumento } from './documentoDoLote'

export interface ResultadoDoLote {
  chave: string
  nome: string
  ok: boolean
  detalhe: string
  envelopeId?: string
}

export const naoEnviado = ({ chave, rotulo, problemas }: ConferenciaDoDestinatario): ResultadoDoLote => ({
  chave,
  nome: rotulo,
  ok: false,
  detalhe: `Não enviado: ${problemas.join('; ')}`,
})

export const linhaRecusada = ({ linha, motivo }: ProblemaDaPlanilha): ResultadoDoLote => ({
  chave: `l:${linha}`,
  nome: linha ? `Linha ${linha}` : 'Planilha',
  ok: false,
  detalhe: `Não enviado: ${motivo}`,
})

/**
 * De um lote, cada pessoa recebe um documento só: pedido outra vez, por um clique repetido ou porque a resposta se perdeu, o
 * servidor devolve o que já criou. A pessoa conta pelo que é, e não pela linha: a planilha pode ter mudado.
 */
const chaveDoPedido = (loteId: string, pessoa: PessoaDoEnvio): Promise<string> =>
  sha256Hex(`${loteId}/${chavesDaPessoa(pessoa)[0] ?? pessoa.id}`)

function comoSaiu(erroNoEnvio: string | undefined, peloRemetente: boolean): string {
  if (erroNoEnvio) return `Criado, mas o envio automático falhou (${erroNoEnvio}) — copie o link no documento.`
  return peloRemetente ? 'Criado — copie o link no documento e mande você.' : 'Enviado'
}

/** Nunca lança: a falha de uma pessoa não para o envio das outras. */
export async function enviarAUm(
  lote: DocumentosDoLote & { base: { loteId: string } },
  conferido: ConferenciaDoDestinatario,
  dono: { orgId: string; uid: string },
): Promise<ResultadoDoLote> {
  const { chave, rotulo: nome, destinatario } = conferido
  try {
    const { pedido, pdfs } = await montarDocumento(lote, conferido, dono)
    const pedidoUmaVez = await chaveDoPedido(lote.base.loteId, destinatario.pessoa)
    const { envelopeId, links } = await clienteDeAssinaturas.enviar(pdfs, pedido, pedidoUmaVez)
    const link = links.find(({ signatarioId }) => signatarioId === destinatario.pessoa.id)
    return { chave, nome, ok: true, envelopeId, detalhe: comoSaiu(link?.erroNoEnvio, link?.enviadoPor === 'link') }
  } catch (erro) {
    const reserva = mensagemDeErro(erro, 'enviar o documento')
    return { chave, nome, ok: false, detalhe: mensagemDoServidorDeAssinaturas(erro, reserva) }
  }
}
