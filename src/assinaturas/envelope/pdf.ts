export interface PdfLido {
  paginas: number
  /** Só abre com uma senha. */
  comSenha: boolean
  /** Os bytes acabam antes do fim do arquivo. */
  cortado: boolean
  /** Tem partes que só aparecem quando alguém as liga no leitor: juntas às outras, quem assina não as teria visto. */
  comCamadasEscondidas?: boolean
}

const FIM = '%%EOF'
const ONDE_SE_PROCURA = 2_048
const comoTexto = (bytes: Uint8Array): string => new TextDecoder('latin1').decode(bytes)

/** O fim está nos últimos bytes, às vezes seguido de sobras que os leitores ignoram. */
export const estaCortado = (bytes: Uint8Array): boolean => !comoTexto(bytes.subarray(-ONDE_SE_PROCURA)).includes(FIM)

/** Toda assinatura digital diz, sem compressão, que bytes do arquivo ela cobre. */
export const temAssinaturaDigital = (bytes: Uint8Array): boolean => comoTexto(bytes).includes('/ByteRange')

export const AVISO_DE_PDF_ASSINADO =
  'Este PDF já tem assinatura digital. Na cópia final ela não vale: o original fica guardado e vem no dossiê.'

/** O que impede um PDF de ser assinado; a página o diz ao escolher, e o servidor, ao criar. */
export function problemaDoPdf(
  nome: string,
  { paginas, comSenha, cortado, comCamadasEscondidas }: PdfLido,
): string | null {
  if (comSenha) return `"${nome}" está protegido com senha — salve uma cópia sem a senha e envie de novo.`
  if (cortado) return `"${nome}" veio pela metade — baixe ou salve o arquivo de novo.`
  if (comCamadasEscondidas)
    return `"${nome}" tem camadas escondidas — imprima-o em PDF, ou salve uma cópia sem elas, e envie de novo.`
  return paginas > 0 ? null : `"${nome}" não tem nenhuma página que se possa ler.`
}
