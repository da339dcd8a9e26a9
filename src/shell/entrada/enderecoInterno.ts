import { normalizarTexto } from '@/data/texto/basico'

/** Quem não tem e-mail entra por um endereço feito do usuário e do código da empresa. Não é caixa de correio. */
const DOMINIO = '.acesso.interno'

export const normalizarLogin = (login: string): string => normalizarTexto(login).replace(/\s+/g, '')
export const normalizarCodigoDaEmpresa = (codigo: string): string => codigo.trim().toLowerCase()

export const enderecoInterno = (login: string, empresa: string): string =>
  `${normalizarLogin(login)}@${normalizarCodigoDaEmpresa(empresa)}${DOMINIO}`

export const ehEnderecoInterno = (endereco?: string | null): boolean => !!endereco?.toLowerCase().endsWith(DOMINIO)

/** O usuário que está num endereço interno; vazio para um e-mail de verdade. */
export const loginDoEndereco = (endereco?: string | null): string =>
  ehEnderecoInterno(endereco) ? endereco!.slice(0, endereco!.lastIndexOf('@')) : ''

/** Quem instala o sistema entra pela primeira vez com ele, e troca-o pelo seu quando quiser. */
export const enderecoDoPrimeiroAdministrador = (ambiente: string): string => `admin@${ambiente}.local`

/** Nos dois casos, a pessoa entra com ele, e nenhuma carta lhe chega. */
export const recebeCartas = (endereco?: string | null): boolean =>
  !!endereco && !ehEnderecoInterno(endereco) && !/^admin@[^@]+\.local$/i.test(endereco.trim())
