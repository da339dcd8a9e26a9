/*
 * Consumes each event stored in wa_eventos: messages go to receberMensagem, and news updates the
 * status of the message it refers to. The event is deleted only after its handling finishes, so
 * one whose handling throws stays in the collection.
 */
import { gatilho, type Meios } from '@nuvem/servidor/funcoes/funcao'
import { anotarNaFila } from '../../avisar/servidor/andarComAFila'
import type { MensagemWhatsApp } from '../../tipos'
import type { EventoDoWhatsApp } from './eventos'
import { caminhoDaMensagem, statusMaisNovo } from './mandarMensagem'
import { receberMensagem } from './receberMensagem'

type Noticia = Extract<EventoDoWhatsApp, { tipo: 'status' }>

/**
 * Tries the reference sent along with the message, then the platform's id. The reference becomes
 * part of a document path, so one containing a slash is not used.
 */
async function mensagemDa({ banco }: Meios, ambiente: string, { referencia, wamid }: Noticia) {
  const pelaReferencia =
    referencia && !referencia.includes('/') && (await banco.ler(caminhoDaMensagem(ambiente, referencia)))
  if (pelaReferencia) return pelaReferencia.id
  const [peloId] = await banco.buscar(`orgs/${ambiente}/wa_mensagens`, { filtros: [['wamid', '==', wamid]], limite: 1 })
  return peloId?.id
}

async function anotarNoticia(meios: Meios, ambiente: string, noticia: Noticia): Promise<void> {
  const id = await mensagemDa(meios, ambiente, noticia)
  // O que saiu pelo próprio celular, ou por outro programa, não está aqui.
  if (!id) return
  await meios.banco.transacao(async t => {
    const caminho = caminhoDaMensagem(ambiente, id)
    const mensagem = await t.ler<MensagemWhatsApp>(caminho)
    // Sem o id da plataforma, o erro é só a dúvida deste lado: qualquer notícia a resolve.
    const sabido = mensagem?.wamid ? mensagem.status : undefined
    const status = statusMaisNovo(sabido, noticia.status)
    // Late or repeated news writes nothing: "entregue" after "lida" leaves the message as it was.
    if (!mensagem || status === sabido) return
    const contado = { status, erro: status === 'erro' ? (noticia.erro ?? '') : '', wamid: noticia.wamid }
    t.atualizar(caminho, contado)
    // Shares the transaction, and receives the message with the new status already merged in.
    await anotarNaFila(meios, t, ambiente, { ...mensagem, ...contado })
  })
}

export default gatilho<EventoDoWhatsApp>({
  colecao: 'wa_eventos',
  // Creation only; the deletion at the end of executar does not start it again.
  quando: ({ antes, depois }) => !antes && !!depois,
  async executar({ ambiente, id, depois }, meios) {
    const evento = depois!
    if (evento.tipo === 'mensagem') await receberMensagem(meios, ambiente, evento)
    else await anotarNoticia(meios, ambiente, evento)
    await meios.banco.apagar(`orgs/${ambiente}/wa_eventos/${id}`)
  },
})
