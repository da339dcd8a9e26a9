/*
 * Builds the envelope request for one person of the batch, along with the PDF that has to be
 * uploaded before it. The signers are put in order first, because that same list serves both to
 * place the signature fields and to fill the request. The document then comes from a model's
 * stored PDF, from a model's text turned into a PDF with this person's values, or from the PDF
 * chosen for the batch.
 */
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { preencherCamposDoTexto } from '../campos/camposDoTexto'
import type { TextoDaPagina } from '../campos/linhasDaPagina'
import { posicionarCampos } from '../campos/posicionarCampos'
import { caminhoDoRascunho, novoIdLocal, pedidoDoEnvelope } from '../envelope/pedido'
import { contaComoSignatario } from '../envelope/situacao'
import { papelDoModelo, pdfDoPapel } from '../enviar/documentoDoModelo'
import { camposDoPapel, idDoPdf, pessoasParaPosicionar } from '../enviar/modeloNoEnvio'
import { numerarPessoas } from '../enviar/pessoasDoEnvio'
import { comoPdf } from '../enviar/useArquivosDoEnvio'
import { entreChaves } from '../modelos/camposDaFicha'
import type { CampoDeAssinatura, ModeloDeAssinatura, PedidoDeEnvelope, PessoaDoEnvio } from '../tipos'
import type { BaseDoLote, ConferenciaDoDestinatario } from './conferirDestinatarios'

const MAXIMO_DO_NOME = 160

export interface PdfDoLote {
  nome: string
  bytes: Uint8Array
  paginas: number
  jaAssinado: boolean
  /** Sem nenhum, a assinatura vai no espaço livre ou na página de registro. */
  texto: readonly TextoDaPagina[]
}

export interface DocumentosDoLote {
  base: BaseDoLote
  modelo: ModeloDeAssinatura | null
  pdf: PdfDoLote | null
  /** Quem preenche os outros papéis do modelo. */
  fixos: readonly PessoaDoEnvio[]
  /** Quem mais assina, como a empresa; vêm depois dos outros. */
  extras: readonly PessoaDoEnvio[]
  marcaDe: (pessoa: PessoaDoEnvio) => MarcaDoPapel
}

interface Arquivo {
  arquivo: { id: string; nome: string; caminho: string }
  /** O que ainda não está guardado. */
  pdf: Blob | null
  campos: CampoDeAssinatura[]
}

type Dono = { orgId: string; uid: string }

/**
 * Leaves room for the extension: 156 characters of title plus the 4 of ".pdf" make 160.
 */
const comoArquivo = (titulo: string): string => `${titulo.slice(0, MAXIMO_DO_NOME - 4)}.pdf`

async function arquivoDaPessoa(
  { modelo, pdf, marcaDe }: DocumentosDoLote,
  { destinatario, valores }: ConferenciaDoDestinatario,
  pessoas: readonly PessoaDoEnvio[],
  { orgId, uid }: Dono,
): Promise<Arquivo> {
  // Only people who count as signers get fields; the others still go into the request through
  // pessoas.
  const participantes = pessoas.filter(contaComoSignatario)
  // The stored PDF is shared by the whole batch: its own path is reused and pdf is null, so
  // nothing is uploaded for it.
  if (modelo?.pdf) {
    const { caminho } = modelo.pdf
    const campos = participantes.flatMap(pessoa => camposDoPapel(modelo, pessoa))
    return { arquivo: { id: idDoPdf(caminho), nome: comoArquivo(modelo.nome), caminho }, pdf: null, campos }
  }
  // A new id for each call gives each person's PDF its own draft path, so one does not overwrite
  // another.
  const id = novoIdLocal('d')
  const caminho = caminhoDoRascunho(orgId, uid, id)
  if (modelo) {
    if (!modelo.texto) throw new Error('o modelo de texto está sem texto.')
    const marca = marcaDe(destinatario.pessoa)
    const { html, titulo, faltaram } = papelDoModelo({ modelo, participantes, valores, marca })
    // Stops here rather than produce a document with blanks; the error names the missing fields.
    if (faltaram.length) throw new Error(`faltou ${faltaram.map(entreChaves).join(', ')}.`)
    const feito = await pdfDoPapel(html, id, participantes)
    return { arquivo: { id, nome: comoArquivo(titulo), caminho }, pdf: feito.pdf, campos: feito.campos }
  }
  if (!pdf) throw new Error('não há documento escolhido.')
  const quem = pessoasParaPosicionar(participantes, null)
  // Fields are placed again for each person, with fresh ids, since the signers differ from one
  // document to the next.
  const { campos } = posicionarCampos(pdf.texto, id, quem, [], () => novoIdLocal('c'))
  return { arquivo: { id, nome: pdf.nome, caminho }, pdf: comoPdf(pdf.bytes), campos }
}

/**
 * Must stay above any ordem used by a model's roles, or the people added to the batch would no
 * longer come last.
 */
const DEPOIS_DOS_PAPEIS = 100

/** Na ordem dos papéis do modelo; quem se acrescentou ao lote vem no fim. */
export function pessoasDoDocumento(
  { modelo, fixos, extras }: Pick<DocumentosDoLote, 'modelo' | 'fixos' | 'extras'>,
  quemRecebe: PessoaDoEnvio,
): PessoaDoEnvio[] {
  // Without a model, or with a role the model does not have, the place is 1.
  const lugarDe = ({ papelDoModelo }: PessoaDoEnvio) =>
    modelo?.papeis.find(({ id }) => id === papelDoModelo)?.ordem ?? 1
  const comLugar = [
    ...[quemRecebe, ...fixos].map(pessoa => ({ pessoa, lugar: lugarDe(pessoa) })),
    ...extras.map((pessoa, i) => ({ pessoa, lugar: DEPOIS_DOS_PAPEIS + i })),
  ]
  // With a fixed signer at ordem 1, the recipient at 2 and two extras, the places are 1, 2, 100
  // and 101. On a tie the stable sort keeps the recipient ahead of the fixed signers. Numbering
  // comes last because it has to follow the final order.
  return numerarPessoas(comLugar.sort((a, b) => a.lugar - b.lugar).map(({ pessoa }) => pessoa))
}

export interface DocumentoPronto {
  pedido: PedidoDeEnvelope
  /** O que subir antes de pedir; o PDF de um modelo já está guardado. */
  pdfs: { caminho: string; pdf: Blob }[]
}

/** O documento de uma pessoa, pronto para se pedir ao servidor. */
export async function montarDocumento(
  lote: DocumentosDoLote,
  conferido: ConferenciaDoDestinatario,
  dono: Dono,
): Promise<DocumentoPronto> {
  const pessoas = pessoasDoDocumento(lote, conferido.destinatario.pessoa)
  const { arquivo, pdf, campos } = await arquivoDaPessoa(lote, conferido, pessoas, dono)
  const pedido = pedidoDoEnvelope({
    ...lote.base,
    titulo: preencherCamposDoTexto(lote.base.titulo, conferido.valores).texto,
    lembreteACadaDias: 0,
    arquivos: [arquivo],
    pessoas,
    campos,
  })
  return { pedido, pdfs: pdf ? [{ caminho: arquivo.caminho, pdf }] : [] }
}
