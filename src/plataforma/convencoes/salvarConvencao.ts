/*
 * Writes one document of the `convencoes` collection from a form, then attaches its PDF. A form
 * that carries an id goes through `corrigir`, which updates only the changed fields; one without
 * an id gets a new one and goes through `criar`, which may also end the preceding agreement in the
 * same batch. The PDF comes last because its link is written onto a document that must already
 * exist. A failed save therefore rejects, while a failed upload comes back as a normal result.
 */
import { atualizarDocumento, bancoDeDados, documentoPorCaminho, lerDocumento, novoLote } from '@nuvem/cliente/banco'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { enviarPdfDaConvencao } from '@/data/arquivos/envios'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mudancasDaEdicao } from '@/data/gravacao/mudancasDaEdicao'
import { type FormularioDaConvencao, fimDaAnterior, formularioDaConvencao, registroDoFormulario } from './formulario'

const LETRAS = 'abcdefghijklmnopqrstuvwxyz0123456789'
/**
 * The remainder by 36 keeps each random number inside `LETRAS`: 37 % 36 = 1 gives 'b'.
 */
const quatroLetras = () =>
  Array.from(crypto.getRandomValues(new Uint32Array(4)), n => LETRAS[n % LETRAS.length]).join('')

/**
 * The random tail keeps apart two agreements with the same `uf`, `categoria` and start date.
 */
const idDaNova = ({ uf, categoria, vigenteDe }: FormularioDaConvencao) =>
  `${uf}-${categoria}-${vigenteDe}-${quatroLetras()}`

const caminhoDe = (id: string) => documentoPorCaminho(bancoDeDados, 'convencoes', id)

const motivo = (erro: unknown) => (erro as { message?: string } | null)?.message || 'erro'

/** Só o que mudou desde que o formulário abriu: o que um colega corrigiu entretanto fica. */
async function corrigir(form: FormularioDaConvencao, aoAbrir: FormularioDaConvencao): Promise<void> {
  const lida = await lerDocumento(caminhoDe(form.id), { de: 'servidor' })
  const guardada = { ...lida.data<ConvencaoDaBiblioteca>()!, id: form.id }
  // The stored record also goes through the form and back, so all the versions compared have the
  // same shape.
  const mudancas = mudancasDaEdicao(
    registroDoFormulario(aoAbrir),
    registroDoFormulario(form),
    guardada,
    registroDoFormulario(formularioDaConvencao(guardada, false)),
  )
  await atualizarDocumento(caminhoDe(form.id), { ...mudancas, atualizadoEm: agoraEmISO() })
}

async function criar(id: string, form: FormularioDaConvencao): Promise<void> {
  const atualizadoEm = agoraEmISO()
  const lote = novoLote(bancoDeDados).criar(caminhoDe(id), { ...registroDoFormulario(form), atualizadoEm })
  if (form.encerra) {
    // Como está agora: um colega pode ter-lhe dado outro fim.
    const anterior = await lerDocumento(caminhoDe(form.encerra.id), { de: 'servidor' })
    // If the earlier agreement has no data any more, the copy in the form is used; with no
    // resulting end date it stays untouched.
    const vigenteAte = fimDaAnterior(anterior.data<ConvencaoDaBiblioteca>() ?? form.encerra, form.vigenteDe)
    if (vigenteAte) lote.atualizar(caminhoDe(form.encerra.id), { vigenteAte, atualizadoEm })
  }
  // Until here the batch has only been filled, so the new agreement and the other's end date are
  // written together or not at all.
  await lote.confirmar()
}

/**
 * Grava a convenção e, depois, o PDF. `aoAbrir` é o formulário como se abriu. Responde o que dizer; o erro
 * do PDF diz-se à parte, porque a convenção já está guardada.
 */
export async function salvarConvencao(
  form: FormularioDaConvencao,
  aoAbrir: FormularioDaConvencao,
  pdf: File | null,
): Promise<{ frase: string } | { erroDoPdf: string }> {
  const id = form.id || idDaNova(form)
  await (form.id ? corrigir(form, aoAbrir) : criar(id, form))
  if (pdf)
    try {
      const { url, nome } = await enviarPdfDaConvencao(id, pdf)
      const doPdf: Partial<ConvencaoDaBiblioteca> = { arquivoUrl: url, arquivoNome: nome, arquivoEm: agoraEmISO() }
      await atualizarDocumento(caminhoDe(id), doPdf)
    } catch (erro) {
      return {
        erroDoPdf: `A convenção foi guardada, mas o PDF não subiu: ${motivo(erro)}. Abra "corrigir" e anexe de novo.`,
      }
    }
  return {
    frase: `Convenção guardada${pdf ? ' com o PDF' : ''}. Ela já vale em TODOS os ambientes — ninguém precisa configurar nada.`,
  }
}
