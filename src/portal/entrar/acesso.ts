import { soDigitos } from '@/data/texto/basico'
import { DOMINIO_DO_PORTAL, ehIdDeAmbiente } from '@/sessao/ajustes'

export const COLECAO_PORTAL_PESSOAS = 'portal_pessoas'

const CHAVE_DO_AMBIENTE = 'tarvo.portal.ambiente'

export const codigoDaEmpresa = (texto: string): string => texto.trim().toLowerCase()

async function resumoDe(texto: string): Promise<string> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(texto))
  return [...new Uint8Array(bytes)].map(byte => byte.toString(16).padStart(2, '0')).join('')
}

/** O endereço com que o CPF entra nesta empresa: ninguém o digita, e ele não conta de quem é. */
export async function enderecoDeEntradaDoPortal(org: string, cpf: string): Promise<string | null> {
  const codigo = codigoDaEmpresa(org)
  const digitos = soDigitos(cpf)
  if (!codigo || digitos.length !== 11) return null
  const resumo = await resumoDe(`portal:${codigo}:${digitos}`)
  return `p${resumo.slice(0, 24)}@${codigo}.${DOMINIO_DO_PORTAL}`
}

/** O que falta a uma senha nova; "" quando serve. */
export function problemaDaSenhaDoPortal(senha: unknown): string {
  const texto = typeof senha === 'string' ? senha : ''
  if (texto.length < 8) return 'A senha precisa ter ao menos 8 caracteres.'
  if (texto.length > 128) return 'Senha longa demais.'
  return /[A-Za-z]/.test(texto) && /[0-9]/.test(texto) ? '' : 'Use letras e números na senha.'
}

export function lembrarAmbienteDoPortal(codigo: string): void {
  try {
    localStorage.setItem(CHAVE_DO_AMBIENTE, codigo)
  } catch {
    // Da próxima vez, a página pergunta de que empresa é.
  }
}

export function ambienteLembradoDoPortal(): string {
  try {
    return localStorage.getItem(CHAVE_DO_AMBIENTE) ?? ''
  } catch {
    return ''
  }
}

export type ModoDaEntrada = 'entrar' | 'cadastro' | 'link'

export interface LugarDaEntrada {
  /** O código da empresa no endereço; "" sem ele. */
  org: string
  valido: boolean
  modo: ModoDaEntrada
  token: string
}

export function lugarDaEntrada(caminho: string): LugarDaEntrada {
  const [, codigo = '', ...resto] = caminho.split('/').filter(Boolean)
  const org = codigoDaEmpresa(codigo)
  const token = resto[0] === 'acesso' ? (resto[1] ?? '') : ''
  const modo = token ? 'link' : resto.at(-1) === 'cadastro' ? 'cadastro' : 'entrar'
  return { org, valido: ehIdDeAmbiente(org), modo, token }
}
