import type { Prestador, TipoDePix } from '@/cadastro/prestador'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'

export const CAMPOS_DO_PIX = ['pixTipo', 'pixChave', 'pixTitular'] as const
export const AVISO_DE_QUEM_TROCA_PIX =
  'Trocar a chave PIX de quem já está cadastrado é do Admin, do Financeiro ou do DP/RH — pela ficha ou aprovando o pedido feito pelo link.'

export const CPF_QUE_E_A_CHAVE =
  'A chave PIX desta pessoa é o CPF: peça a correção ao Admin, ao Financeiro ou ao DP/RH.'

export const ROTULOS_DO_PIX: Readonly<Record<TipoDePix, string>> = {
  cpf: 'CPF',
  celular: 'Celular',
  email: 'E-mail',
  aleatoria: 'Chave aleatória',
}

export const temChave = (guardado: Pick<Prestador, 'pixChave'> | null | undefined): boolean =>
  !!guardado?.pixChave?.trim()

export const pixTravado = (guardado: Pick<Prestador, 'pixChave'> | null | undefined, podeTrocar: boolean): boolean =>
  temChave(guardado) && !podeTrocar

type CpfEChave = Pick<Prestador, 'cpf' | 'pixTipo' | 'pixChave'>

export const mesmoCpf = (um: unknown, outro: unknown): boolean => soDigitos(um) === soDigitos(outro)

/** Quando a chave é o CPF, corrigi-lo é trocar de chave, a não ser que o número novo já seja o dela. */
export function trocaOCpfDaChave(guardado: CpfEChave | null | undefined, cpf: unknown): boolean {
  if (!guardado || !temChave(guardado)) return false
  const chaveECpf = guardado.pixTipo ? guardado.pixTipo === 'cpf' : mesmoCpf(guardado.pixChave, guardado.cpf)
  return chaveECpf && ![guardado.cpf, guardado.pixChave].some(atual => mesmoCpf(cpf, atual))
}

/** O CPF foi corrigido e a chave ficou com o número errado, que pode ser o de um desconhecido. */
export const chaveEOutroCpf = ({ cpf, pixTipo, pixChave }: CpfEChave): boolean =>
  pixTipo === 'cpf' && !!soDigitos(cpf) && cpfValido(pixChave) && !mesmoCpf(cpf, pixChave)

/** A chave que uma troca aprovada põe na ficha. Se o CPF se corrigiu depois do pedido, o de então pode ser o de um desconhecido. */
export const chavePedida = ({ cpf, alteracaoPendente: pedido }: Pick<Prestador, 'cpf' | 'alteracaoPendente'>) =>
  pedido?.pixChave && pedido.pixTipo === 'cpf' ? cpf || pedido.pixChave : pedido?.pixChave

export function semCamposDoPix<T extends Partial<Prestador>>(campos: T): Omit<T, (typeof CAMPOS_DO_PIX)[number]> {
  const { pixTipo, pixChave, pixTitular, ...resto } = campos
  return resto
}

export const cuidaDosPrestadores = (quem: Ator): boolean => temPapel(quem, 'Admin', 'Operacional', 'RH', 'Financeiro')

/** "••••1234" */
export const finalEscondido = (texto: string | null | undefined): string => `••••${(texto ?? '').slice(-4)}`
