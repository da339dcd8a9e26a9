/*
 * Turns a camera frame or a chosen file into bytes that can be sent, and then into the request
 * that sends them. Files enter through receberArquivoDeEvidencia and video frames through
 * encaixarEvidencia followed by fotoAceita; both paths give an ArquivoAceito or a string
 * explaining the refusal. Later, pedidoDeEvidencia checks the bytes again and encodes them as
 * base64. The preview URLs made here belong to the caller, who must revoke them.
 */
import { abrirImagem } from '@/data/aparelho/fotos'
import { nomeSeguroDeArquivo } from '@/data/arquivos/nomes'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { tipoPelosBytes } from '@/data/arquivos/tipoPelosBytes'
import type { AcoesDoLink } from '../../contratos'
import { ehEvidencia, TAMANHO_MAXIMO_DA_FOTO, TAMANHO_MAXIMO_DO_ANEXO } from '../../envelope/provas'
import type { TipoDeEvidencia } from '../../tipos'
import { CONFIRMACAO_VENCIDA } from '../reacaoAoErro'
import { codificadorJpeg, encaixarFoto, type FotoEncaixada } from './foto'

/** Até aqui, a foto de um anexo vai como está. */
const FOTO_DO_ANEXO = 1_572_864
const DA_FOTO = { limite: TAMANHO_MAXIMO_DA_FOTO, escada: [1_280, 1_024, 800, 640] }
/** Um comprovante fotografado tem letras miúdas. */
const DO_ANEXO = { limite: FOTO_DO_ANEXO, escada: [2_400, 2_000, 1_600, 1_200] }
/**
 * For each size these are tried in order, so quality drops to 0.5 before the picture gets smaller.
 */
const QUALIDADES = [0.86, 0.76, 0.64, 0.5]

const PEDE_PDF_OU_FOTO = 'Envie um arquivo PDF ou uma foto (JPEG ou PNG).'

export interface ArquivoAceito {
  dados: Uint8Array<ArrayBuffer>
  /** Para mostrar antes de enviar; um PDF não tem. */
  url: string | null
  nome: string | null
  mime: string
}

const passouDoLimite = (bytes: number, limite: number): string =>
  `O arquivo tem ${tamanhoEmTexto(bytes)}; o limite é ${tamanhoEmTexto(limite)}.`

const previa = (dados: Uint8Array<ArrayBuffer>, mime: string): string =>
  URL.createObjectURL(new Blob([dados], { type: mime }))

/**
 * Uses the media's own pixel size, not its size on the page, so the layout does not affect the
 * resolution. A video with no frame yet measures 0 by 0 and comes back as a refusal.
 */
export const encaixarEvidencia = (
  tipo: TipoDeEvidencia,
  imagem: HTMLImageElement | HTMLVideoElement,
): Promise<FotoEncaixada> => {
  const [largura, altura] =
    'videoWidth' in imagem ? [imagem.videoWidth, imagem.videoHeight] : [imagem.naturalWidth, imagem.naturalHeight]
  const medidas = tipo === 'anexo' ? DO_ANEXO : DA_FOTO
  return encaixarFoto({ ...medidas, largura, altura, codificar: codificadorJpeg(imagem), qualidades: QUALIDADES })
}

export function fotoAceita(foto: FotoEncaixada, nome: string | null = null): ArquivoAceito | string {
  if (!foto.ok) return foto.motivo
  return { dados: foto.dados, url: previa(foto.dados, 'image/jpeg'), nome, mime: 'image/jpeg' }
}

async function lerArquivo(tipo: TipoDeEvidencia, arquivo: File): Promise<ArquivoAceito | string> {
  const dados = new Uint8Array(await arquivo.arrayBuffer())
  // The type comes from the content, so a wrong extension neither helps nor harms.
  const mime = tipoPelosBytes(dados)
  const nome = nomeSeguroDeArquivo(arquivo.name)
  if (tipo === 'anexo') {
    if (!mime) return PEDE_PDF_OU_FOTO
    if (mime === 'application/pdf')
      return dados.length > TAMANHO_MAXIMO_DO_ANEXO
        ? passouDoLimite(dados.length, TAMANHO_MAXIMO_DO_ANEXO)
        : { dados, url: null, nome, mime }
    // A small enough photo keeps its original bytes and format. A larger one falls through and is
    // encoded again as JPEG, with this same number as its limit.
    if (dados.length <= FOTO_DO_ANEXO) return { dados, url: previa(dados, mime), nome, mime }
  }
  // A temporary URL, used just for decoding. It must live until the photo is encoded, hence the
  // await inside the try; the preview gets a URL of its own.
  const url = URL.createObjectURL(arquivo)
  try {
    const foto = await encaixarEvidencia(tipo, await abrirImagem(url))
    // The new bytes are JPEG, so the name must follow: nota.fiscal.png loses its last extension
    // and becomes nota.fiscal.jpg.
    const semExtensao = arquivo.name.replace(/\.[^.]*$/, '')
    return fotoAceita(foto, tipo === 'anexo' ? nomeSeguroDeArquivo(`${semExtensao}.jpg`) : null)
  } finally {
    URL.revokeObjectURL(url)
  }
}

/** O arquivo escolhido, pronto para a pessoa o ver e enviar; ou a frase que diz o que fazer. */
export const receberArquivoDeEvidencia = (tipo: TipoDeEvidencia, arquivo: File): Promise<ArquivoAceito | string> =>
  lerArquivo(tipo, arquivo).catch((erro: Error | null) => {
    // The final full stop is removed because the message goes inside brackets in the middle of a
    // sentence.
    const motivo = erro?.message.replace(/\.$/, '') || 'formato desconhecido'
    return `Não consegui abrir este arquivo (${motivo}). Tente outro, ou tire a foto de novo.`
  })

/**
 * Gives btoa one character per byte, which is the input it accepts. The pieces are joined before
 * encoding, since encoding them apart could leave padding in the middle. A file of 5,242,880 bytes
 * makes 160 pieces.
 */
function emBase64(dados: Uint8Array): string {
  const pedacos: string[] = []
  // Aos pedaços: com milhões de argumentos de uma vez, a pilha do navegador estoura.
  for (let i = 0; i < dados.length; i += 32_768)
    pedacos.push(Reflect.apply(String.fromCharCode, null, dados.subarray(i, i + 32_768)))
  return btoa(pedacos.join(''))
}

interface PedidoDeEvidencia {
  sessao: string
  tipo: string
  dados: Uint8Array
  nomeDoArquivo: string | null
}

/**
 * The first problem found is the one shown. The session comes first, as no file can be sent
 * without it, and the empty check comes before the type check so that an empty file gets its own
 * message.
 */
function problemaDaEvidencia({ sessao, tipo, dados }: PedidoDeEvidencia, mime: string | null): string | null {
  if (!sessao) return CONFIRMACAO_VENCIDA
  if (!ehEvidencia(tipo)) return 'Este envio não foi pedido.'
  if (!dados.length) return 'O arquivo está vazio.'
  if (tipo === 'anexo') {
    if (!mime) return PEDE_PDF_OU_FOTO
    return dados.length > TAMANHO_MAXIMO_DO_ANEXO ? passouDoLimite(dados.length, TAMANHO_MAXIMO_DO_ANEXO) : null
  }
  if (!mime || mime === 'application/pdf') return 'A foto não ficou num formato aceito. Tire de novo.'
  if (dados.length <= TAMANHO_MAXIMO_DA_FOTO) return null
  return `A foto ficou com ${tamanhoEmTexto(dados.length)}; o limite é ${tamanhoEmTexto(TAMANHO_MAXIMO_DA_FOTO)}. Tire de novo.`
}

type Pronto = { acao: 'evidencia' } & AcoesDoLink['evidencia']['pede']

export function pedidoDeEvidencia(
  entrada: PedidoDeEvidencia,
): { pedido: Pronto; problema: null } | { pedido: null; problema: string } {
  const { sessao, tipo, dados, nomeDoArquivo } = entrada
  const mime = tipoPelosBytes(dados)
  const problema = problemaDaEvidencia(entrada, mime)
  // The tests on mime and tipo repeat what problemaDaEvidencia has already refused; they are here
  // so that TypeScript narrows both for the request below.
  if (problema || !mime || !ehEvidencia(tipo)) return { pedido: null, problema: problema ?? 'O arquivo está vazio.' }
  // Just an attachment carries a name; for a selfie or a document it is dropped even if given.
  const nome = tipo === 'anexo' ? nomeDoArquivo : null
  return {
    pedido: { acao: 'evidencia', sessao, tipo, base64: emBase64(dados), mime, nomeDoArquivo: nome },
    problema: null,
  }
}
