import { apagarArquivo, armazenamentoDeArquivos, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { noServidor } from '@nuvem/cliente/funcoes'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { novoId } from '@nuvem/comum/caminhos'
import { enviarArquivo } from '@/data/arquivos/enviarArquivo'
import { classeDoErro } from '@/sessao/erros/classes'
import type {
  AcaoDoDocumento,
  AcoesDoDocumento,
  AssinaturaAcao,
  AssinaturaBaixar,
  AssinaturaCapacidades,
  AssinaturaCriar,
  Atende,
} from './contratos'
import type { CapacidadesDeEnvio, PedidoDeEnvelope, ResultadoDoEnvio } from './tipos'

const pedirCriacao = noServidor<Atende<AssinaturaCriar>>('assinaturaCriar')
const pedirCapacidades = noServidor<Atende<AssinaturaCapacidades>>('assinaturaCapacidades')
const pedirAcao = noServidor<Atende<AssinaturaAcao>>('assinaturaAcao')

const pedirEndereco = noServidor<Atende<AssinaturaBaixar>>('assinaturaBaixar')

const TENTATIVAS = 3
const ESPERA_MS = 1_500

/** Sem se saber se o servidor atendeu. */
const semResposta = (erro: unknown) => ['unavailable', 'deadline-exceeded'].includes(classeDoErro(erro))

/** Os links de quem não tem endereço público configurado vêm sem o começo: é o desta página. */
export const inteiro = (link: string): string => new URL(link, location.origin).href

/** O que as telas pedem ao serviço de assinaturas. */
export const clienteDeAssinaturas = {
  capacidades: (): Promise<CapacidadesDeEnvio> => pedirCapacidades({}),

  async subirRascunho(caminho: string, pdf: Blob): Promise<void> {
    await enviarArquivo(caminho, pdf, { contentType: 'application/pdf' }, 'O envio do documento')
  },

  /** Quem chama não espera: o rascunho que ficar é apagado sozinho, mais tarde. */
  apagarRascunho: (caminho: string): Promise<void> =>
    apagarArquivo(referenciaDeArquivo(armazenamentoDeArquivos, caminho)).catch(() => {}),

  /** Recusa com "already-exists" o espelho que já foi enviado. Sem resposta, pergunta de novo com a mesma chave. */
  async criarEnvelope(pedido: PedidoDeEnvelope, chave = novoId()): Promise<ResultadoDoEnvio> {
    for (let tentativa = 1; ; tentativa++)
      try {
        const resultado = await pedirCriacao({ chave, pedido })
        return { ...resultado, links: resultado.links.map(item => ({ ...item, link: inteiro(item.link) })) }
      } catch (erro) {
        if (!semResposta(erro) || tentativa >= TENTATIVAS) throw erro
        await new Promise(r => setTimeout(r, ESPERA_MS * tentativa))
      }
  },

  /** Sobe os arquivos e cria; recusado, não deixa nada para trás. */
  async enviar(
    pdfs: readonly { caminho: string; pdf: Blob }[],
    pedido: PedidoDeEnvelope,
    chave?: string,
  ): Promise<ResultadoDoEnvio> {
    try {
      for (const { caminho, pdf } of pdfs) await clienteDeAssinaturas.subirRascunho(caminho, pdf)
      return await clienteDeAssinaturas.criarEnvelope(pedido, chave)
    } catch (erro) {
      for (const { caminho } of pdfs) void clienteDeAssinaturas.apagarRascunho(caminho)
      throw erro
    }
  },

  async agir<A extends AcaoDoDocumento>(
    id: string,
    acao: A,
    dados: AcoesDoDocumento[A]['pede'],
  ): Promise<AcoesDoDocumento[A]['responde']> {
    const resposta = (await pedirAcao({ ...dados, id, acao })) as AcoesDoDocumento[A]['responde']
    if ('url' in resposta) return { ...resposta, url: nuvemAtual().endereco + resposta.url }
    return 'link' in resposta ? { ...resposta, link: inteiro(resposta.link) } : resposta
  },
}

/** Os bytes de um PDF guardado: o que se enviou, o final, um rascunho ou um modelo. */
export async function baixarArquivoDeAssinatura(
  caminho: string,
  opcoes: Omit<AssinaturaBaixar['pede'], 'caminho'> = {},
): Promise<ArrayBuffer> {
  const { url } = await pedirEndereco({ caminho, ...opcoes })
  const resposta = await fetch(nuvemAtual().endereco + url)
  if (!resposta.ok) throw new Error('O arquivo não veio inteiro. Tente de novo.')
  return resposta.arrayBuffer()
}
