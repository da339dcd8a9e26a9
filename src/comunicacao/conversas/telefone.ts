import type { Funcionario } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { ehTelefoneDeFora } from '@/data/texto/telefone'

const PAIS = '55'

const semPais = (digitos: string): string =>
  digitos.startsWith(PAIS) && digitos.length >= 12 ? digitos.slice(PAIS.length) : digitos

const nacional = (telefone: unknown): string => semPais(soDigitos(telefone))

/** A conversa com um número: a mesma para o celular com e sem o nono dígito. */
export function chaveDaConversa(telefone: unknown): string {
  if (ehTelefoneDeFora(telefone)) return soDigitos(telefone)
  const digitos = nacional(telefone)
  return digitos.length === 10 || digitos.length === 11
    ? `${PAIS}${digitos.slice(0, 2)}${digitos.slice(-8)}`
    : soDigitos(telefone)
}

const EH_CELULAR = /^[6-9]/

/** O número a que se manda, só com dígitos; "" quando não serve. */
export function telefoneDeEnvio(telefone: unknown): string {
  const digitos = nacional(telefone)
  if (ehTelefoneDeFora(telefone)) return digitos.length >= 8 && digitos.length <= 15 ? digitos : ''
  if (digitos.length === 11) return PAIS + digitos
  if (digitos.length !== 10) return ''
  const local = digitos.slice(2)
  return `${PAIS}${digitos.slice(0, 2)}${EH_CELULAR.test(local) ? '9' : ''}${local}`
}

/** Como o número fica guardado: o de fora do Brasil conserva o "+", sem o qual se leria como um daqui. */
export function telefoneGuardado(telefone: unknown): string {
  const numero = telefoneDeEnvio(telefone)
  return numero && ehTelefoneDeFora(telefone) ? `+${numero}` : numero
}

/** O que a plataforma entrega sempre traz o código do país. */
export const telefoneDaPlataforma = (numero: unknown): string => soDigitos(numero) && `+${soDigitos(numero)}`

export function formatarTelefone(telefone: unknown): string {
  const texto = String(telefone ?? '')
  const digitos = nacional(telefone)
  if (ehTelefoneDeFora(telefone) || digitos.length < 10 || digitos.length > 11) return texto
  return `(${digitos.slice(0, 2)}) ${digitos.slice(2, -4)}-${digitos.slice(-4)}`
}

const CELULAR_DAQUI = /^55[1-9]{2}9\d{8}$/

/** O celular na forma em que se guarda; "" quando não é um celular. O número do escritório só fala com celulares. */
export function celularValido(telefone: unknown): string {
  const numero = telefoneGuardado(telefone)
  return ehTelefoneDeFora(numero) || CELULAR_DAQUI.test(numero) ? numero : ''
}

/**
 * O telefone é o que o cadastro mostra e corrige; o celular, só o têm as fichas antigas, e pode já não ser da pessoa: ao lado de um
 * telefone fixo, ou de dois números, ninguém o veria receber o código com que ela assina.
 */
export const celularDaFicha = ({ tel, celular }: Pick<Funcionario, 'tel' | 'celular'>): string =>
  celularValido(tel || celular)

/** O que as telas mostram de um número que não precisam mostrar inteiro. */
export const finalDoTelefone = (telefone: unknown): string => soDigitos(telefone).slice(-4)

interface PessoaComTelefone<Tipo extends string> {
  tipo: Tipo
  id: string
  nome: string
  telefone?: string | null
}

const ORDEM_DOS_VINCULOS = ['funcionario', 'prestador', 'cliente'] as const
type TipoDeVinculo = (typeof ORDEM_DOS_VINCULOS)[number]

/** De quem é este número no cadastro. */
export function vinculoPeloTelefone(telefone: unknown, pessoas: readonly PessoaComTelefone<TipoDeVinculo>[]) {
  const chave = chaveDaConversa(telefone)
  if (!chave) return null
  const donos = pessoas.filter(pessoa => chaveDaConversa(pessoa.telefone) === chave)
  const dono = ORDEM_DOS_VINCULOS.flatMap(tipo => donos.find(d => d.tipo === tipo) ?? [])[0]
  return dono ? { tipo: dono.tipo, id: dono.id, nome: dono.nome } : null
}
