import { noServidor } from '@nuvem/cliente/funcoes'
import { remetentePrincipal } from '../tipos'
import { atribuirArea } from './ajustesDaCentral'

interface Provedor {
  nome: string
  servidor: string
  porta: number
  /** Onde se cria a senha que o sistema usa. */
  ajuda: string
}

/** Os servidores de saída que se preenchem sozinhos. */
export const PROVEDORES = {
  google: {
    nome: 'Gmail ou Google Workspace',
    servidor: 'smtp.gmail.com',
    porta: 465,
    ajuda:
      'A senha de todo dia não serve. Na Conta Google, em Segurança, ligue a verificação em duas etapas e crie uma senha de app.',
  },
  microsoft: {
    nome: 'Outlook ou Microsoft 365',
    servidor: 'smtp.office365.com',
    porta: 587,
    ajuda: 'Quem administra o Microsoft 365 precisa deixar esta caixa usar o SMTP autenticado.',
  },
  outro: {
    nome: 'Outro provedor',
    servidor: '',
    porta: 587,
    ajuda: 'O provedor diz qual é o servidor de saída (SMTP) e a porta: preencha os dois em "Avançado".',
  },
} satisfies Record<string, Provedor>
export type IdDoProvedor = keyof typeof PROVEDORES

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

const chamar = {
  principal: noServidor<typeof import('../servidor/emailConectar.funcao')>('emailConectar'),
  remetente: noServidor<typeof import('../servidor/comunicacaoRemetente.funcao')>('comunicacaoRemetente'),
}

export const errosDoRemetente = ({ email, senha, provedor, servidor }: FormularioDoRemetente) => ({
  email: !email.trim() && 'Diga o endereço de e-mail.',
  senha: !senha.trim() && 'Diga a senha da conta.',
  servidor:
    !servidor.trim() &&
    !PROVEDORES[provedor].servidor &&
    'Este provedor precisa do servidor de saída: abra "Avançado".',
})

/** `id` é o do remetente, vazio num novo. Só volta quando o servidor de e-mail aceitou a senha. */
export async function conectarRemetente(id: string, form: FormularioDoRemetente): Promise<string> {
  const { provedor, senha, areas } = form
  const email = form.email.trim()
  const usuario = form.usuario.trim() || email
  const responderPara = form.responderPara.trim()
  const servidor = form.servidor.trim() || PROVEDORES[provedor].servidor
  const porta = Number(form.porta) || PROVEDORES[provedor].porta
  if (id === remetentePrincipal) {
    await chamar.principal({
      host: servidor,
      porta,
      usuario,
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
    porta,
    responderPara,
    provedor,
  })
  for (const area of areas) await atribuirArea(area, conectado.id)
  return conectado.id
}

export const removerRemetente = (id: string) => chamar.remetente({ acao: 'remover', id })
export const testarRemetente = (id: string) => chamar.remetente({ acao: 'testar', id })
