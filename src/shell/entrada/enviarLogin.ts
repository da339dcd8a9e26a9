import { lerFalha } from '@/sessao/erros/falha'
import { marcarSessaoViva } from '../sessao/vigia'
import { enderecoInterno, normalizarCodigoDaEmpresa } from './enderecoInterno'
import { lembrar } from './lembranca'

export type ModoDeEntrada = 'empresa' | 'email'

export interface FormularioDeLogin {
  modo: ModoDeEntrada
  empresa: string
  usuario: string
  email: string
  senha: string
}

// Quem erra o usuário e quem erra a senha leem a mesma frase: ela não pode contar quem tem conta.
const NAO_CONFERE: Record<ModoDeEntrada, string> = {
  empresa: 'Empresa, usuário ou senha não conferem. Confira os três e tente de novo.',
  email: 'E-mail ou senha não conferem. Confira os dois e tente de novo.',
}

const FRASES: Readonly<Record<string, string>> = {
  'auth/user-disabled': 'Esta conta foi desativada. Fale com o administrador da sua empresa.',
  'auth/too-many-requests': 'Muitas tentativas. Aguarde alguns minutos e tente de novo.',
  'auth/network-request-failed': 'Não consegui falar com o servidor. Confira a internet e tente de novo.',
}
const RECUSAS = new Set([
  'auth/invalid-credential',
  'auth/invalid-login-credentials',
  'auth/wrong-password',
  'auth/user-not-found',
  'auth/invalid-email',
])

export function textoDaFalhaNoLogin(erro: unknown, modo: ModoDeEntrada): string {
  const { codigo } = lerFalha(erro)
  if (RECUSAS.has(codigo)) return NAO_CONFERE[modo]
  return FRASES[codigo] ?? 'Não consegui entrar agora. Tente de novo em instantes.'
}

function enderecoDe({ modo, empresa, usuario, email }: FormularioDeLogin): string {
  if (modo === 'email') return email.trim()
  // O servidor acha por este endereço também quem tem e-mail: perguntar antes qual é o da conta contaria quem existe.
  return usuario.includes('@') ? usuario.trim() : enderecoInterno(usuario, empresa)
}

/** Devolve a frase do que impediu, ou "" para quem entrou. */
export async function enviarLogin(
  formulario: FormularioDeLogin,
  entrar: (endereco: string, senha: string) => Promise<void>,
): Promise<string> {
  const { modo, empresa, usuario, senha } = formulario
  if (modo === 'empresa') {
    const codigo = normalizarCodigoDaEmpresa(empresa)
    if (!codigo || !usuario.trim()) return 'Preencha empresa e usuário.'
    lembrar('empresa', codigo)
  }
  try {
    // O último sinal deste navegador pode ser de ontem: sem isto, a conferência da sessão poria a pessoa para fora.
    marcarSessaoViva(Date.now())
    await entrar(enderecoDe(formulario), senha)
    lembrar('modo', modo)
    return ''
  } catch (erro) {
    return textoDaFalhaNoLogin(erro, modo)
  }
}
