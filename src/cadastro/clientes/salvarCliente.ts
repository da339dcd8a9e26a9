/*
 * Saves or deletes a client together with what hangs on it, and turns write failures into
 * messages. salvarCliente writes the client first, then links the lead, then writes the contacts,
 * since both later steps need the client's id. These are separate writes: when a later one fails,
 * the earlier ones stay stored and the message says so. Deletion also takes the client before its
 * contacts.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { documentoJaExistente } from '@/data/chaves/repetidos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, deleteItem } from '@/data/gravacao/itens'
import { comPontoFinal } from '@/data/texto/basico'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Cliente } from '../tipos'
import { COLECAO_DOS_CONTATOS } from './contatosDoCliente'
import { type ContatosEmEdicao, contatosAoSalvar } from './contatosDoFormulario'
import { abrirClienteParaEditar, clienteParaGravar, type FormularioDoCliente } from './formularioDoCliente'
import { registrarAtividade } from './lead/registrarAtividade'
import type { Oportunidade } from './lead/tipos'
import type { ContatosDosClientes } from './useContatosDosClientes'

export interface Recado {
  texto: string
  erro?: boolean
}

export interface DesfechoDoCliente {
  /** O trabalho da janela terminou. */
  fechar: boolean
  recados: readonly Recado[]
  /** O cliente como ficou gravado, mesmo quando o resto falhou. */
  cliente?: Cliente
}

const falha = (texto: string): Recado => ({ texto, erro: true })

type ClienteLigado = Pick<Cliente, 'id' | 'nome'>

/** Liga o lead ao cliente e o anota na história dele. Devolve o aviso, quando não deu. */
async function ligarLeadAoCliente(
  lead: Oportunidade,
  { id, nome }: ClienteLigado,
  por: string,
): Promise<Recado | null> {
  const texto = `Cadastrado como o cliente ${comPontoFinal(nome)}`
  // A repeated save adds no second note: the lead must already point to this client and carry
  // exactly this text. After a rename the text differs, so a new note is added.
  if (lead.clienteId === id && lead.atividades?.some(atividade => atividade.texto === texto)) return null
  const { atividades } = registrarAtividade(lead, { tipo: 'Anotação', texto, por }, agoraEmISO(), novoId)
  try {
    await gravarEdicao('oportunidades', lead.id, lead, { clienteId: id, atividades })
    return null
  } catch (erro) {
    const motivo = mensagemDeErro(erro, 'ligar o lead')
    return falha(
      `O cliente está salvo, mas o lead não ficou ligado a ele (${motivo}). Abra o lead no CRM e toque em "Cadastrar cliente" de novo.`,
    )
  }
}

async function ligarAoQueJaExiste(lead: Oportunidade, cliente: ClienteLigado, por: string): Promise<DesfechoDoCliente> {
  const aviso = await ligarLeadAoCliente(lead, cliente, por)
  const ligado = {
    texto: `Este documento já é o cliente ${comPontoFinal(cliente.nome)} O lead foi ligado a ele, sem criar outro.`,
  }
  // A failed link still closes the window; its warning takes the place of the success message.
  return { fechar: true, recados: [aviso ?? ligado] }
}

export interface PedidoDeGravacao {
  form: FormularioDoCliente
  /** O formulário como foi aberto, ou como estava no último salvamento. */
  antes: FormularioDoCliente
  /** Nulo para um cliente novo. */
  guardado: Cliente | null
  clientes: readonly Cliente[]
  /** Nulo para quem não os vê, e quando não deu para lê-los: ficam como estão. */
  contatos: ContatosEmEdicao | null
  veDinheiro: boolean
  lead: Oportunidade | null
  /** O nome de quem salva. */
  por: string
}

async function gravarContatos(id: string, { guardados }: ContatosEmEdicao, data: object): Promise<Recado | null> {
  try {
    await gravarEdicao(COLECAO_DOS_CONTATOS, id, { ...guardados }, data, { criar: true })
    return null
  } catch (erro) {
    const motivo = mensagemDeErro(erro, 'gravar quem recebe o quê')
    return falha(`O cliente foi salvo, mas "Quem recebe o quê" não gravou: ${motivo}`)
  }
}

export async function salvarCliente(pedido: PedidoDeGravacao): Promise<DesfechoDoCliente> {
  const { form, antes, guardado, clientes, contatos, veDinheiro, lead, por } = pedido
  // Only a new client is checked against the loaded list. With a lead, a match means linking to
  // that client and writing nothing else from the form.
  const dono = !guardado && documentoJaExistente('clientes', { cnpj: form.cnpj }, clientes)?.existente
  if (dono && lead) return ligarAoQueJaExiste(lead, dono, por)

  // email is split off because it goes into the client's own record, while the rest goes to the
  // contacts collection.
  const { email = '', ...dosContatos } = contatos ? contatosAoSalvar(form, contatos) : {}
  const doFormulario = clienteParaGravar(form, veDinheiro)
  // A new client always gets an email, '' when contatos is null. An existing one gets it only when
  // contacts are being edited and the derived email differs from form.email.
  const daNota = (!guardado || (contatos && email !== form.email)) && { email }
  const recados: Recado[] = []
  let id = guardado?.id
  try {
    if (id) {
      await gravarEdicao('clientes', id, clienteParaGravar(antes, veDinheiro), doFormulario, {
        // The record read goes through the same conversion as antes and doFormulario, with the
        // same veDinheiro, so all three share one shape.
        ler: (lido: Cliente) => clienteParaGravar(abrirClienteParaEditar(lido, null), veDinheiro),
        sempre: daNota || undefined,
      })
    } else id = await addItem('clientes', { ...doFormulario, ...daNota })
  } catch (erro) {
    // The write can find a duplicate that the loaded list did not show. A new client with a lead
    // then ends as a link to the existing one; other errors keep the window open, with lead and
    // contacts untouched.
    if (!guardado && lead && ehChaveDuplicada(erro) && erro.colecao === 'clientes' && erro.existenteId)
      return ligarAoQueJaExiste(lead, { id: erro.existenteId, nome: erro.existenteNome || 'cadastrado' }, por)
    return { fechar: false, recados: [falha(mensagemDeErro(erro, 'salvar o cliente'))] }
  }
  const cliente = { ...guardado, ...doFormulario, ...daNota, id }
  const aviso = lead && (await ligarLeadAoCliente(lead, cliente, por))
  if (aviso) recados.push(aviso)
  const naoGravou = contatos && (await gravarContatos(id, contatos, dosContatos))
  // cliente goes back with its id although the window stays open, so a retry that passes it as
  // guardado edits instead of adding again.
  if (naoGravou) return { fechar: false, cliente, recados: [...recados, naoGravou] }
  return {
    fechar: true,
    cliente,
    recados: [...recados, { texto: guardado ? 'Cliente atualizado!' : 'Cliente cadastrado!' }],
  }
}

/** Devolve o que dizer a quem pediu. */
export async function excluirCliente(
  id: string,
  { porId, pode, carregando, erro }: ContatosDosClientes,
): Promise<Recado[]> {
  // An id absent from porId proves nothing unless the read was allowed, finished and had no error.
  // Otherwise the contacts deletion is tried anyway.
  const lidos = pode && !erro && !carregando
  try {
    await deleteItem('clientes', id)
  } catch (erro) {
    return [falha(mensagemDeErro(erro, 'excluir o cliente'))]
  }
  const excluido = { texto: 'Cliente excluído.' }
  if (lidos && !porId.has(id)) return [excluido]
  try {
    await deleteItem(COLECAO_DOS_CONTATOS, id)
    return [excluido]
  } catch (erro) {
    const motivo = mensagemDeErro(erro, 'apagar quem recebe o quê')
    return [falha(`O cliente foi excluído, mas a lista de quem recebe o quê dele ficou: ${motivo}`), excluido]
  }
}
