/*
 * Gets a generated file to the person by one of three routes. In the native app it goes to the
 * device's share sheet as base64; on a phone or tablet browser it goes to the browser's own sheet;
 * otherwise, or when that sheet fails, it is downloaded through a temporary link. The result tells
 * the caller which of these happened, and a cancelled share counts as an answer, so no download
 * follows it.
 */
import { compartilharNoAparelho, ehAplicativoNativo } from '@nuvem/cliente/aparelho'

export type Entrega = 'compartilhado' | 'cancelado' | 'baixado'

type Navegador = Pick<Navigator, 'userAgent' | 'maxTouchPoints'> &
  Partial<Pick<Navigator, 'share' | 'canShare'>> & { userAgentData?: { mobile?: boolean } }

export function ehCelularOuTablet({ userAgentData, userAgent, maxTouchPoints }: Navegador): boolean {
  // A missing or false mobile hint decides nothing; the user agent is still examined.
  if (userAgentData?.mobile || /Android|iPhone|iPad|iPod|Mobile/i.test(userAgent)) return true
  // O iPad se apresenta como computador; o computador não tem mais de um ponto de toque.
  return userAgent.includes('Macintosh') && maxTouchPoints > 1
}

export const podeCompartilhar = (navegador: Navegador): boolean =>
  typeof navegador.share === 'function' && ehCelularOuTablet(navegador)

/**
 * A data URL such as data:application/pdf;base64,JVBERg== carries the content after its first
 * comma, so only JVBERg== is returned. A result without a comma is rejected like a read error.
 */
export const blobEmBase64 = (blob: Blob): Promise<string> =>
  new Promise((pronto, falhou) => {
    const leitor = new FileReader()
    const naoLeu = () => falhou(new Error('não consegui ler o arquivo gerado'))
    leitor.onerror = naoLeu
    leitor.onload = () => {
      const dados = String(leitor.result)
      const virgula = dados.indexOf(',')
      if (virgula < 0) naoLeu()
      else pronto(dados.slice(virgula + 1))
    }
    leitor.readAsDataURL(blob)
  })

function baixarBlob(blob: Blob, nomeDoArquivo: string, soltarEmMs: number): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(blob)
  link.download = nomeDoArquivo
  document.body.append(link)
  link.click()
  link.remove()
  // The address is released late because the browser may still be reading the blob after the click
  // returns.
  setTimeout(() => URL.revokeObjectURL(link.href), soltarEmMs)
}

/** Um texto sai em UTF-8; bytes saem como estão, que é o que um leiaute de banco ou de governo exige. */
export const baixar = (
  conteudo: string | Uint8Array | Blob,
  nomeDoArquivo: string,
  tipo = typeof conteudo === 'string' ? 'text/csv;charset=utf-8' : 'application/octet-stream',
): void =>
  baixarBlob(
    conteudo instanceof Blob ? conteudo : new Blob([conteudo as BlobPart], { type: tipo }),
    nomeDoArquivo,
    30_000,
  )

async function entregarNoAplicativo(blob: Blob, nomeDoArquivo: string): Promise<Entrega> {
  try {
    await compartilharNoAparelho(nomeDoArquivo, await blobEmBase64(blob))
    return 'compartilhado'
  } catch (erro) {
    // The cancellation is recognised by words in the message, in either case; any other failure
    // goes up to the caller.
    if (erro instanceof Error && /cancel|abort/i.test(erro.message)) return 'cancelado'
    throw erro
  }
}

/** Nulo quando o navegador não compartilhou e o arquivo ainda precisa chegar à pessoa. */
async function compartilharNoNavegador(blob: Blob, nomeDoArquivo: string, tipo: string): Promise<Entrega | null> {
  if (!podeCompartilhar(navigator)) return null
  const files = [new File([blob], nomeDoArquivo, { type: tipo })]
  // Sharing in general does not imply sharing files, so the browser is asked about this very file
  // first.
  if (!navigator.canShare?.({ files })) return null
  try {
    await navigator.share({ files, title: nomeDoArquivo })
    return 'compartilhado'
  } catch (erro) {
    // AbortError means that the person closed the sheet. Any other failure gives null, which makes
    // entregarArquivo download the file.
    return erro instanceof Error && erro.name === 'AbortError' ? 'cancelado' : null
  }
}

/** Entrega um arquivo gerado do jeito que o aparelho permite. */
export async function entregarArquivo(blob: Blob, nomeDoArquivo: string, tipo: string): Promise<Entrega> {
  // The app route returns here whatever its outcome, so its errors never turn into a browser
  // download.
  if (ehAplicativoNativo()) return entregarNoAplicativo(blob, nomeDoArquivo)
  const entrega = await compartilharNoNavegador(blob, nomeDoArquivo, tipo)
  if (entrega) return entrega
  baixarBlob(blob, nomeDoArquivo, 60_000)
  return 'baixado'
}

export function entregarPdf(bytes: Uint8Array | ArrayBuffer, nome: string): Promise<Entrega> {
  const pdf = new Blob([bytes as BlobPart], { type: 'application/pdf' })
  // Adds the extension only when it is absent in any case: Contrato becomes Contrato.pdf.
  return entregarArquivo(pdf, /\.pdf$/i.test(nome) ? nome : `${nome}.pdf`, pdf.type)
}
