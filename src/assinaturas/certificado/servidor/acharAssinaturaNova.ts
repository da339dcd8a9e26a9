/*
 * Finds the one signature a returned PDF gained over the version handed out, and splits the file
 * into the signature envelope and the bytes it covers. Signed fields are counted in both versions,
 * then the new signature's ByteRange is checked against the real bytes, and last comes the lock
 * check. A refusal comes back as `problema`, a text for the person, rather than as an exception.
 */
import { type PDF, PdfDict, type SignatureField } from '@libpdf/core'

const NAO_HA = 'Este arquivo não tem uma assinatura nova. Assine no programa do seu certificado e envie o resultado.'
const UMA_SO = 'Este arquivo tem mais de uma assinatura nova. Baixe de novo e assine uma vez só.'
const NAO_COBRE = 'A assinatura não cobre o arquivo inteiro. Baixe de novo, assine e envie sem mudar mais nada.'
const TRANCA =
  'O programa trancou o documento para outras assinaturas. Assine sem “certificar” nem “bloquear” o documento.'

const MENOR = '<'.charCodeAt(0)
const MAIOR = '>'.charCodeAt(0)

const assinados = (pdf: PDF): PdfDict[] =>
  (pdf.getForm()?.getSignatureFields() ?? []).flatMap((campo: SignatureField) => campo.getSignatureDict() ?? [])

/** Quem "certifica" o documento pode proibir que outros assinem depois. */
function tranca(pdf: PDF, assinatura: PdfDict): boolean {
  const ler = pdf.getObject.bind(pdf)
  const regras = assinatura.getArray('Reference', ler)
  // The entries are read by index through `ler`, so references are followed to their dictionaries.
  // A P of 1 refuses the file; 2, 3 or no P lets it pass.
  return Array.from({ length: regras?.length ?? 0 }, (_, i) => regras!.at(i, ler)).some(
    regra => regra instanceof PdfDict && regra.getDict('TransformParams', ler)?.getNumber('P', ler)?.value === 1,
  )
}

export type AssinaturaNova =
  { problema: string } | { envelope: Uint8Array<ArrayBuffer>; coberto: Uint8Array<ArrayBuffer> }

/** A assinatura que entrou depois de `inicio`, se é uma só e se cobre tudo menos ela mesma. */
export function acharAssinaturaNova(antes: PDF, depois: PDF, inicio: number, bytes: Uint8Array): AssinaturaNova {
  const ler = depois.getObject.bind(depois)
  const velhas = assinados(antes).length
  const todas = assinados(depois)
  // With 2 old signatures, 2 in the returned file means nothing new, 3 goes on, and 4 is refused.
  if (todas.length <= velhas) return { problema: NAO_HA }
  if (todas.length > velhas + 1) return { problema: UMA_SO }
  const cobre = (dict: PdfDict) => {
    const lista = dict.getArray('ByteRange', ler)
    return Array.from({ length: lista?.length ?? 0 }, (_, i) => Number((lista!.at(i) as { value?: unknown }).value))
  }
  // The new signature is the one whose gap starts at or after `inicio`, so an old one can't be
  // taken for it. A missing ByteRange counts as 0.
  const nova = todas.find(dict => (cobre(dict)[1] ?? 0) >= inicio)
  if (!nova) return { problema: NAO_COBRE }
  const [comeco, fimDoPrimeiro = 0, segundo = 0, tamanho = 0, ...sobra] = cobre(nova)
  const inteiros = [comeco, fimDoPrimeiro, segundo, tamanho].every(Number.isSafeInteger)
  // With [0, 1000, 9000, 500] in a 9500-byte file, byte 1000 must be `<` and byte 8999 must be
  // `>`.
  const [abre, fecha] = [bytes[fimDoPrimeiro], bytes[segundo - 1]]
  if (
    !inteiros ||
    comeco !== 0 ||
    sobra.length ||
    segundo + tamanho !== bytes.length ||
    abre !== MENOR ||
    fecha !== MAIOR
  )
    return { problema: NAO_COBRE }
  // Entre os dois pedaços só pode estar a própria assinatura.
  const hexadecimal = Buffer.from(bytes.subarray(fimDoPrimeiro + 1, segundo - 1)).toString('latin1')
  if (!/^[0-9a-fA-F]+$/.test(hexadecimal)) return { problema: NAO_COBRE }
  if (tranca(depois, nova)) return { problema: TRANCA }
  // In that example this holds 1500 bytes: the first 1000, then the last 500 written from position
  // 1000.
  const coberto = new Uint8Array(fimDoPrimeiro + tamanho)
  coberto.set(bytes.subarray(0, fimDoPrimeiro))
  coberto.set(bytes.subarray(segundo), fimDoPrimeiro)
  return { envelope: new Uint8Array(Buffer.from(hexadecimal, 'hex')), coberto }
}
