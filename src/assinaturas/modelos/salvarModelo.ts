/*
 * Saves signature models and makes copies of them. A save tidies the form, uploads a new PDF if
 * there is one, and then creates, edits or replaces the model, depending on whether it already
 * existed and whether its PDF changed. Copying prepares fresh data and goes through the same save
 * as a creation.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { criarComId } from '@/data/gravacao/itens'
import { gravarEmLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { baixarArquivoDeAssinatura, clienteDeAssinaturas } from '../cliente'
import { comoPdf } from '../enviar/useArquivosDoEnvio'
import type { ModeloDeAssinatura } from '../tipos'
import type { DadosDoModelo } from './modelo'
import { MODELOS, type PdfNovo, pdfDeModeloNovo } from './pdfDeModeloNovo'

/**
 * The body of the text keeps its spaces, and a null `texto` stays null.
 */
const comoSeGrava = (modelo: DadosDoModelo): DadosDoModelo => ({
  ...modelo,
  nome: modelo.nome.trim(),
  descricao: modelo.descricao.trim(),
  mensagem: modelo.mensagem.trim(),
  texto: modelo.texto && { ...modelo.texto, titulo: modelo.texto.titulo.trim() },
})

const subirPdf = ({ pdf, bytes }: PdfNovo) => clienteDeAssinaturas.subirRascunho(pdf.caminho, comoPdf(bytes))

interface Edicao {
  id: string
  /** Nulo enquanto o modelo não existe. */
  aoAbrir: DadosDoModelo | null
  form: DadosDoModelo
  pdfNovo: PdfNovo | null
}

/** Com outro PDF, nasce outro modelo e o antigo é arquivado. Devolve o id do que ficou valendo. */
export async function salvarModelo({ id, aoAbrir, form, pdfNovo }: Edicao): Promise<string> {
  const modelo = comoSeGrava(form)
  // The upload comes before the database writes: if it fails, no model is left pointing at a file
  // that was not stored.
  if (pdfNovo) await subirPdf(pdfNovo)
  if (!aoAbrir) {
    // The PDF path was built from `modeloId`, so that id has to win over the one the form opened
    // with.
    const novo = pdfNovo?.modeloId ?? id
    await criarComId(MODELOS, novo, modelo)
    return novo
  }
  if (!pdfNovo) {
    // Both versions get the same trimming, so stray outer spaces in the opened one do not pass for
    // an edit.
    await gravarEdicao(MODELOS, id, comoSeGrava(aoAbrir), modelo)
    return id
  }
  // The successor starts its use count at 0, while the old model changes in `ativo` alone and
  // keeps its PDF and fields.
  await gravarEmLote([
    { name: MODELOS, id: pdfNovo.modeloId, data: { ...modelo, usos: 0 }, criar: true },
    { name: MODELOS, id, data: { ativo: false }, atualizar: true },
  ])
  return pdfNovo.modeloId
}

/** A cópia tem o seu próprio PDF: mudar o de um não muda o do outro. */
export async function duplicarModelo(modelo: ModeloDeAssinatura, orgId: string, autor: string): Promise<void> {
  const { nome, descricao, tipo, modo, pasta, etiquetas, papeis, ordem, mensagem, texto, daBiblioteca, campos } = modelo
  const { prazoDias, lembreteACadaDias, lembrete, tipoDocumento, pdf } = modelo
  const pdfNovo =
    pdf && (await pdfDeModeloNovo(orgId, new Uint8Array(await baixarArquivoDeAssinatura(pdf.caminho)), pdf.paginas))
  const copia: DadosDoModelo = {
    nome: `${nome} (cópia)`,
    descricao,
    tipo,
    modo,
    pasta,
    etiquetas,
    papeis,
    ordem,
    prazoDias,
    lembreteACadaDias,
    lembrete,
    tipoDocumento,
    mensagem,
    pdf: pdfNovo?.pdf ?? null,
    campos,
    texto,
    daBiblioteca,
    usos: 0,
    criadoPorNome: autor,
    ativo: true,
  }
  // This fresh id serves a copy without a PDF; with one, the id made for the PDF is used.
  await salvarModelo({ id: novoDocumento(MODELOS).id, aoAbrir: null, form: copia, pdfNovo })
}
