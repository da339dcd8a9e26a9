/*
 * Reads a declaration PDF into fields and stores the same PDF as proof. Size is tested before
 * opening and the amount of text before parsing. A reading failure comes back as a motivo, while
 * guardarDeclaracao lets upload errors reach its caller.
 */
import { UM_MEGA } from '@nuvem/comum/arquivos'
import { enviarComEndereco, nomeComCarimbo, pastaDoAmbiente } from '@/data/arquivos/enviarArquivo'
import { linhasDoArquivoPdf } from '@/data/pdf/leitor'
import { type DeclaracaoDaPf, lerDeclaracaoDaPf } from './declaracaoDaPf'

const MAXIMO = 10 * UM_MEGA
const LETRAS_DE_UM_PDF_DE_TEXTO = 20
const ESPERA_DA_LEITURA_MS = 25_000

/**
 * An empty type passes, since browsers leave it blank when they cannot tell what the file is.
 */
export const ehPdf = ({ type }: File): boolean => !type || type === 'application/pdf'

/** O que dizer de um arquivo que nem chega a ser lido. */
export interface FrasesDoArquivo {
  grande: string
  imagem: string
  falhou: string
}

export async function lerArquivoDaDeclaracao(arquivo: File, frases: FrasesDoArquivo): Promise<DeclaracaoDaPf> {
  if (arquivo.size > MAXIMO) return { ok: false, motivo: frases.grande }
  try {
    const texto = (await linhasDoArquivoPdf(arquivo)).map(linha => linha.texto).join('\n')
    // Separators and blanks do not count, so a scan that yields only empty lines stays under the
    // minimum.
    if (texto.replace(/[|\s]/g, '').length < LETRAS_DE_UM_PDF_DE_TEXTO) return { ok: false, motivo: frases.imagem }
    return lerDeclaracaoDaPf(texto)
  } catch (erro) {
    // The caller's phrase covers an error without a message and a thrown value that is not an
    // Error.
    return { ok: false, motivo: (erro instanceof Error && erro.message) || frases.falhou }
  }
}

/** Guarda o PDF como prova da conferência e diz onde ele se abre. */
export async function guardarDeclaracao(pessoaId: string, arquivo: File): Promise<string> {
  const caminho = pastaDoAmbiente('pessoal', 'declaracoes-pf', pessoaId, nomeComCarimbo(arquivo.name, 'declaracao.pdf'))
  const { url } = await enviarComEndereco(caminho, arquivo, 'application/pdf', 'da declaração', ESPERA_DA_LEITURA_MS)
  return url
}
