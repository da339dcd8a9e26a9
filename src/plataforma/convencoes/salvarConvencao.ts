import { bancoDeDados, documentoPorCaminho, gravarDocumento, novoLote } from '@nuvem/cliente/banco'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { enviarPdfDaConvencao } from '@/data/arquivos/envios'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { type FormularioDaConvencao, registroDoFormulario } from './formulario'

const LETRAS = 'abcdefghijklmnopqrstuvwxyz0123456789'
const quatroLetras = () =>
  Array.from(crypto.getRandomValues(new Uint32Array(4)), n => LETRAS[n % LETRAS.length]).join('')

const idDaNova = ({ uf, categoria, vigenteDe }: FormularioDaConvencao) =>
  `${uf}-${categoria}-${vigenteDe}-${quatroLetras()}`

const caminhoDe = (id: string) => documentoPorCaminho(bancoDeDados, 'convencoes', id)

const motivo = (erro: unknown) => (erro as { message?: string } | null)?.message || 'erro'

/** Só o que mudou desde que o formulário abriu: o que um colega corrigiu entretanto fica. */
function mudancas(agora: object, aoAbrir: object | null): object {
  const antes = (aoAbrir ?? {}) as Record<string, unknown>
  return Object.fromEntries(
    Object.entries(agora).filter(
      ([campo, valor]) => !aoAbrir || JSON.stringify(antes[campo]) !== JSON.stringify(valor),
    ),
  )
}

/**
 * Grava a convenção e, depois, o PDF. `aoAbrir` é o formulário como se abriu, numa correção. Responde o que dizer; o erro
 * do PDF diz-se à parte, porque a convenção já está guardada.
 */
export async function salvarConvencao(
  form: FormularioDaConvencao,
  aoAbrir: FormularioDaConvencao | null,
  pdf: File | null,
): Promise<{ frase: string } | { erroDoPdf: string }> {
  const id = form.id || idDaNova(form)
  const registro = mudancas(registroDoFormulario(form), form.id && aoAbrir ? registroDoFormulario(aoAbrir) : null)
  const atualizadoEm = agoraEmISO()
  const lote = novoLote(bancoDeDados).gravar(caminhoDe(id), { ...registro, atualizadoEm }, { merge: true })
  if (form.encerra)
    lote.atualizar(caminhoDe(form.encerra.id), { vigenteAte: somarDias(form.vigenteDe, -1), atualizadoEm })
  await lote.confirmar()
  if (pdf)
    try {
      const { url, nome } = await enviarPdfDaConvencao(id, pdf)
      const doPdf: Partial<ConvencaoDaBiblioteca> = { arquivoUrl: url, arquivoNome: nome, arquivoEm: agoraEmISO() }
      await gravarDocumento(caminhoDe(id), doPdf, { merge: true })
    } catch (erro) {
      return {
        erroDoPdf: `A convenção foi guardada, mas o PDF não subiu: ${motivo(erro)}. Abra "corrigir" e anexe de novo.`,
      }
    }
  return {
    frase: `Convenção guardada${pdf ? ' com o PDF' : ''}. Ela já vale em TODOS os ambientes — ninguém precisa configurar nada.`,
  }
}
