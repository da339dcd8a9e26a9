import { gravarEdicao } from '@/data/gravacao/edicao'
import { criarComId } from '@/data/gravacao/itens'
import { gravarEmLote } from '@/data/gravacao/lote'
import { baixarArquivoDeAssinatura, clienteDeAssinaturas } from '../cliente'
import { comoPdf } from '../enviar/useArquivosDoEnvio'
import type { ModeloDeAssinatura } from '../tipos'
import type { DadosDoModelo } from './modelo'
import { MODELOS, type PdfEscolhido, pdfDeModeloNovo } from './pdfDoModelo'

const comoSeGrava = (modelo: DadosDoModelo): DadosDoModelo => ({
  ...modelo,
  nome: modelo.nome.trim(),
  descricao: modelo.descricao.trim(),
  mensagem: modelo.mensagem.trim(),
  texto: modelo.texto && { ...modelo.texto, titulo: modelo.texto.titulo.trim() },
})

const subirPdf = ({ pdf, bytes }: PdfEscolhido) => clienteDeAssinaturas.subirRascunho(pdf.caminho, comoPdf(bytes))

interface Edicao {
  id: string
  /** Nulo enquanto o modelo não existe. */
  aoAbrir: DadosDoModelo | null
  form: DadosDoModelo
  pdfNovo: PdfEscolhido | null
}

/** Com outro PDF, nasce outro modelo e o antigo é arquivado. Devolve o id do que ficou valendo. */
export async function salvarModelo({ id, aoAbrir, form, pdfNovo }: Edicao): Promise<string> {
  const modelo = comoSeGrava(form)
  if (pdfNovo) await subirPdf(pdfNovo)
  if (!aoAbrir) {
    const novo = pdfNovo?.modeloId ?? id
    await criarComId(MODELOS, novo, modelo)
    return novo
  }
  if (!pdfNovo) {
    await gravarEdicao(MODELOS, id, comoSeGrava(aoAbrir), modelo)
    return id
  }
  await gravarEmLote([
    { name: MODELOS, id: pdfNovo.modeloId, data: { ...modelo, usos: 0 }, criar: true },
    { name: MODELOS, id, data: { ativo: false }, atualizar: true },
  ])
  return pdfNovo.modeloId
}

/** A cópia tem o seu próprio PDF: mudar o de um não muda o do outro. */
export async function duplicarModelo(
  { id: _, atualizadoEm: __, ...modelo }: ModeloDeAssinatura,
  orgId: string,
  autor: string,
  novoId: string,
): Promise<string> {
  const pdfNovo =
    modelo.pdf &&
    (await pdfDeModeloNovo(
      orgId,
      new Uint8Array(await baixarArquivoDeAssinatura(modelo.pdf.caminho)),
      modelo.pdf.paginas,
    ))
  const copia: DadosDoModelo = {
    ...modelo,
    nome: `${modelo.nome} (cópia)`,
    pdf: pdfNovo?.pdf ?? null,
    usos: 0,
    criadoPorNome: autor,
    ativo: true,
  }
  return salvarModelo({ id: novoId, aoAbrir: null, form: copia, pdfNovo })
}
