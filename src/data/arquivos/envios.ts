/*
 * Uploads attachments, images, statements and PDFs to storage paths built per feature. The
 * attachment, statement and convention senders refuse a wrong type or an oversized file before any
 * transfer starts, with an error whose text is ready to show. The path is then built with a
 * timestamped or generated name, so a new upload does not aim at the path of an earlier one, and
 * enviarComEndereco sends the bytes and reads back the address. The invoice, expense and purchase
 * senders also remember what they have already sent, so a repeated call can reuse the address.
 */
import { UM_MEGA } from '@nuvem/comum/arquivos'
import { type ArquivoEnviado, enviarArquivo, enviarComEndereco, nomeComCarimbo, pastaDoAmbiente } from './enviarArquivo'
import { tipoPelaExtensao } from './nomes'

const ehPdfOuImagem = (tipo: string): boolean => tipo === 'application/pdf' || tipo.startsWith('image/')

/**
 * The limit itself still passes: only a size strictly above it throws.
 */
function recusarAcimaDe(megas: number, { size }: Blob, frase: string): void {
  if (size > megas * UM_MEGA) throw new Error(frase)
}

interface Anexo {
  pasta: string
  semNome: string
  /** Completa "O envio …" e "A leitura …". */
  oQue: string
  /** O papel que a pessoa pode fotografar, com o artigo. */
  papel: string
}

async function enviarAnexo(anexo: Anexo, id: string, arquivo: File, prefixo = ''): Promise<ArquivoEnviado> {
  const { pasta, semNome, oQue, papel } = anexo
  // Alguns aparelhos não dizem o tipo do arquivo escolhido.
  const tipo = arquivo.type || tipoPelaExtensao(arquivo.name)
  // An unknown extension becomes application/octet-stream and is refused here. With no type given,
  // "nota.heic" passes as image/heic while "nota.docx" does not.
  if (!ehPdfOuImagem(tipo)) throw new Error(`Só PDF ou imagem (foto d${papel}).`)
  recusarAcimaDe(10, arquivo, `Arquivo acima de 10 MB — reduza ou fotografe ${papel}.`)
  const caminho = pastaDoAmbiente('financeiro', pasta, id, prefixo + nomeComCarimbo(arquivo.name, semNome))
  return enviarComEndereco(caminho, arquivo, tipo, oQue)
}

/**
 * Each call creates its own memory, so the three senders below share nothing. The key is the File
 * object itself, not its name or contents: choosing the same file again may give a new object and
 * a new upload. Only the last id is kept per file, and a failed upload stores nothing, so trying
 * again really sends.
 */
function enviadorDeAnexo(anexo: Anexo) {
  // O registro que o cita pode ter de se gravar outra vez: com outro endereço, já não seria o mesmo pedido.
  const enviados = new WeakMap<File, { id: string; url: string }>()
  return async (id: string, arquivo: File): Promise<string> => {
    const antes = enviados.get(arquivo)
    if (antes?.id === id) return antes.url
    const { url } = await enviarAnexo(anexo, id, arquivo)
    enviados.set(arquivo, { id, url })
    return url
  }
}

const NOTA = { semNome: 'anexo', oQue: 'do anexo', papel: 'a nota' }
const ORCAMENTO = { semNome: 'orcamento', oQue: 'do orçamento', papel: 'o orçamento' }

export const enviarAnexoDaFatura = enviadorDeAnexo({ pasta: 'faturas', ...NOTA })
export const enviarAnexoDaDespesa = enviadorDeAnexo({ pasta: 'despesas', ...NOTA })
export const enviarOrcamentoDeCompra = enviadorDeAnexo({ pasta: 'compras', ...ORCAMENTO })

const CERTIDAO = { pasta: 'fornecedores', semNome: 'certidao', oQue: 'da certidão', papel: 'a certidão' }

/**
 * The type goes before the timestamp: "fgts" and "guia.pdf" give "fgts-1700000000000-guia.pdf",
 * which nomeDoAnexo shows as "guia.pdf". Characters outside letters without accents, digits, "_"
 * and "-" become "-", so a slash in the type cannot open another folder.
 */
export const enviarCertidao = (fornecedorId: string, tipo: string, arquivo: File): Promise<ArquivoEnviado> =>
  enviarAnexo(CERTIDAO, fornecedorId, arquivo, `${tipo.replace(/[^\w-]/g, '-') || 'certidao'}-`)

const EXTENSOES: Readonly<Record<string, string>> = { 'image/png': 'png', 'image/jpeg': 'jpg' }

/**
 * Drops slashes and dots too, so an id stays a single path segment: "a/b" becomes "ab". The
 * fallback avoids an empty segment when nothing is left.
 */
const segmentoSeguro = (id: string, vazio: string): string => id.replace(/[^\w-]/g, '').slice(0, 60) || vazio
/**
 * The random part may come out short, so it is padded: 0.5 is "0.i" in base 36 and yields "i000".
 */
const nomeNovo = (): string => Date.now().toString(36) + Math.random().toString(36).slice(2, 6).padEnd(4, '0')

/**
 * A blob without a type goes as ".webp" with image/webp, so the name and the content type agree.
 */
async function enviarImagem(pasta: string, imagem: Blob, oQue: string): Promise<string> {
  const caminho = pastaDoAmbiente(pasta, `${nomeNovo()}.${EXTENSOES[imagem.type] ?? 'webp'}`)
  return (await enviarComEndereco(caminho, imagem, imagem.type || 'image/webp', oQue)).url
}

export const enviarImagemDoCracha = (modelo: string, imagem: Blob): Promise<string> =>
  enviarImagem(`crachas/${segmentoSeguro(modelo, 'modelo')}`, imagem, 'da imagem do crachá')

export const enviarImagemDoRelogio = (modelo: string, imagem: Blob): Promise<string> =>
  enviarImagem(`relogio_aparencia/${segmentoSeguro(modelo, 'modelo')}`, imagem, 'da imagem do relógio')

export const enviarFotoDoItem = (itemId: string, imagem: Blob): Promise<string> =>
  enviarImagem(`almoxarifado/itens/${segmentoSeguro(itemId, 'item')}`, imagem, 'da foto do item')

export const enviarFotoDaPessoa = (
  pessoaId: string,
  imagem: Blob,
  pasta: 'funcionarios' | 'prestadores',
): Promise<string> => enviarImagem(`${pasta}/${segmentoSeguro(pessoaId, 'pessoa')}`, imagem, 'da foto')

export async function enviarExtrato(
  contaId: string,
  arquivo: Blob,
  nome: string,
  tipo: string,
): Promise<ArquivoEnviado> {
  recusarAcimaDe(5, arquivo, 'Arquivo acima de 5 MB — o extrato de um mês costuma ter bem menos.')
  const caminho = pastaDoAmbiente('extratos', contaId, nomeComCarimbo(nome, 'extrato'))
  return enviarComEndereco(caminho, arquivo, tipo, 'do extrato')
}

/**
 * Some devices leave the type empty, so a name ending in ".pdf" is enough. The path starts at
 * "plataforma", outside any environment's folder, and the returned name is the original one,
 * without the timestamp.
 */
export async function enviarPdfDaConvencao(convencaoId: string, arquivo: File): Promise<{ url: string; nome: string }> {
  const { name: nome, type: tipo } = arquivo
  if (tipo !== 'application/pdf' && !/\.pdf$/i.test(nome)) throw new Error('Só o PDF da convenção.')
  recusarAcimaDe(20, arquivo, 'PDF acima de 20 MB — use o extrato do Mediador, que é menor.')
  const caminho = `plataforma/convencoes/${convencaoId}/${nomeComCarimbo(nome, 'convencao.pdf')}`
  return { url: (await enviarComEndereco(caminho, arquivo, 'application/pdf', 'do PDF')).url, nome }
}

/** Deixa o PDF onde as funções do servidor que mandam e-mail o buscam, e diz em que caminho. */
export async function subirPdfParaEnvio(uid: string, pdf: Blob): Promise<string> {
  // The name is generated because a Blob carries none. No address is read here: the caller
  // receives the path itself.
  const caminho = pastaDoAmbiente('relatorios', uid, `${nomeNovo()}.pdf`)
  await enviarArquivo(caminho, pdf, { contentType: 'application/pdf' }, 'O envio do PDF')
  return caminho
}
