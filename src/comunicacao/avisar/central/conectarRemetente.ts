/*
 * Checks the account form and sends it to the server, which tries the login before storing
 * anything. The main account and the area senders go to different server functions. For an area
 * sender, the areas are assigned after the connection, because a new sender's id comes with the
 * reply.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { type IdDoProvedor, PROVEDORES, SEM_SERVIDOR } from '../provedores'
import { remetentePrincipal } from '../tipos'
import { atribuirArea } from './ajustesDaCentral'

export interface FormularioDoRemetente {
  provedor: IdDoProvedor
  nome: string
  email: string
  senha: string
  usuario: string
  responderPara: string
  servidor: string
  porta: string
  areas: string[]
}

/**
 * The imports are types alone and vanish on compiling, so the server modules aren't bundled here.
 */
const chamar = {
  principal: noServidor<typeof import('../servidor/emailConectar.funcao')>('emailConectar'),
  remetente: noServidor<typeof import('../servidor/comunicacaoRemetente.funcao')>('comunicacaoRemetente'),
}

/** `guardado` diz que o cofre do servidor já sabe o que ficar vazio. */
export const errosDoRemetente = ({ email, senha, provedor, servidor }: FormularioDoRemetente, guardado = false) => ({
  email: !email.trim() && 'Diga o endereço de e-mail.',
  senha: !senha.trim() && 'Diga a senha da conta.',
  servidor: !guardado && !servidor.trim() && !PROVEDORES[provedor].servidor && SEM_SERVIDOR,
})

/** `id` é o do remetente, vazio num novo. Só volta quando o servidor de e-mail aceitou a senha. */
export async function conectarRemetente(id: string, form: FormularioDoRemetente): Promise<string> {
  const { provedor, senha, areas } = form
  const email = form.email.trim()
  const usuario = form.usuario.trim()
  const responderPara = form.responderPara.trim()
  const servidor = form.servidor.trim()
  // A blank gives 0 and text such as "abc" gives NaN. Both are falsy, so the main account takes
  // the provider's port and an area sender leaves the field out.
  const porta = Number(form.porta)
  // Here the blanks are filled before sending: the provider's host and port, and the address as
  // login. Below they travel blank, so that the server can keep what a stored sender already has.
  if (id === remetentePrincipal) {
    await chamar.principal({
      host: servidor || PROVEDORES[provedor].servidor,
      porta: porta || PROVEDORES[provedor].porta,
      email,
      usuario: usuario || email,
      // A senha de app copia-se com espaços que não são dela.
      senha: senha.replace(/\s/g, ''),
      remetenteNome: form.nome.trim(),
      responderPara,
    })
    return id
  }
  const conectado = await chamar.remetente({
    acao: 'conectar',
    id,
    nome: form.nome.trim(),
    email,
    usuario,
    senha,
    servidor,
    ...(porta && { porta }),
    responderPara,
    provedor,
  })
  // One at a time and after the connection succeeded; a refused password therefore leaves the
  // areas where they were.
  for (const area of areas) await atribuirArea(area, conectado.id)
  return conectado.id
}

export const removerRemetente = (id: string) => chamar.remetente({ acao: 'remover', id })
export const testarRemetente = (id: string) => chamar.remetente({ acao: 'testar', id })
