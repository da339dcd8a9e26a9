import { soDigitos } from './basico'

export type TipoDeDocumento = 'PF' | 'PJ'

export const ROTULOS_DO_DOCUMENTO: Record<TipoDeDocumento, string> = { PF: 'CPF', PJ: 'CNPJ' }

const TAMANHO: Record<TipoDeDocumento, number> = { PF: 11, PJ: 14 }

// "CPF 529.982.247-25" colado inteiro viraria um número de 14 caracteres com letras, igual a um CNPJ alfanumérico.
const ROTULO_COLADO = /^\s*(cpf|cnpj)[^a-z0-9]+/i

/** O número sem pontuação, em maiúsculas: dígitos e as letras do CNPJ alfanumérico. */
export const limparDocumento = (texto: unknown): string =>
  String(texto ?? '')
    .replace(ROTULO_COLADO, '')
    .replace(/[^a-z0-9]/gi, '')
    .toUpperCase()

/** A matriz e as filiais de uma empresa são a mesma. */
export function raizDoDocumento(texto: unknown): string {
  const limpo = limparDocumento(texto)
  return limpo.length === TAMANHO.PJ ? limpo.slice(0, 8) : limpo
}

/** O empregador com CNPJ (tipo 1) se identifica pela raiz. */
export const raizDaInscricao = (tpInsc: number, inscricao: unknown): string =>
  limparDocumento(inscricao).slice(0, tpInsc === 1 ? 8 : undefined)

const todosIguais = (texto: string) => /^(.)\1*$/.test(texto)

export function cpfValido(texto: unknown): boolean {
  const cpf = soDigitos(texto)
  if (cpf.length !== 11 || todosIguais(cpf)) return false
  const digito = (posicao: number) => {
    let soma = 0
    for (let i = 0; i < posicao; i++) soma += Number(cpf[i]) * (posicao + 1 - i)
    return ((soma * 10) % 11) % 10
  }
  return digito(9) === Number(cpf[9]) && digito(10) === Number(cpf[10])
}

const PESOS_DO_CNPJ = [6, 5, 4, 3, 2, 9, 8, 7, 6, 5, 4, 3, 2]

/** Confere os dois dígitos do CNPJ, com ou sem letras nas doze primeiras posições. */
export function cnpjValido(texto: unknown): boolean {
  const cnpj = limparDocumento(texto)
  if (!/^[A-Z0-9]{12}\d{2}$/.test(cnpj) || todosIguais(cnpj)) return false
  const digito = (posicao: number) => {
    const pesos = PESOS_DO_CNPJ.slice(-posicao)
    // Cada caractere vale o seu código menos 48: "0" é 0 e "A" é 17.
    const resto = pesos.reduce((soma, peso, i) => soma + peso * (cnpj.charCodeAt(i) - 48), 0) % 11
    return resto < 2 ? 0 : 11 - resto
  }
  return digito(12) === Number(cnpj[12]) && digito(13) === Number(cnpj[13])
}

/** Põe os separadores só onde já há o que separar: serve ao número pronto e ao campo em que se digita. */
function pontuar(texto: string, separadores: Record<number, string>): string {
  return Array.from(texto, (letra, i) => (separadores[i] ?? '') + letra).join('')
}

const PESOS_DO_PIS = [3, 2, 9, 8, 7, 6, 5, 4, 3, 2]

export function pisValido(texto: unknown): boolean {
  const digitos = [...String(texto ?? '').replace(/\D/g, '')].map(Number)
  if (digitos.length !== 11) return false
  const resto = PESOS_DO_PIS.reduce((soma, peso, i) => soma + peso * digitos[i]!, 0) % 11
  return digitos[10] === (resto < 2 ? 0 : 11 - resto)
}

export const formatarCpf = (texto: unknown): string => pontuar(limparDocumento(texto), { 3: '.', 6: '.', 9: '-' })

/** O bastante para a pessoa se reconhecer, e pouco para quem não a conhece. */
export function mascaraCpf(texto: unknown): string {
  const cpf = soDigitos(texto)
  return cpf.length === 11 ? `***.${cpf.slice(3, 6)}.${cpf.slice(6, 9)}-**` : '—'
}

export const formatarCnpj = (texto: unknown): string =>
  pontuar(limparDocumento(texto), { 2: '.', 5: '.', 8: '/', 12: '-' })

export function tipoDoDocumento(numero: unknown): TipoDeDocumento | null {
  const { length } = limparDocumento(numero)
  if (length === TAMANHO.PF) return 'PF'
  return length === TAMANHO.PJ ? 'PJ' : null
}

export function documentoFormatado(numero: unknown, tipo: TipoDeDocumento): { texto: string; tipo: TipoDeDocumento } {
  const cabeEmCpf = limparDocumento(numero).length <= TAMANHO.PF
  return tipo === 'PF' && cabeEmCpf
    ? { texto: formatarCpf(numero), tipo: 'PF' }
    : { texto: formatarCnpj(numero), tipo: 'PJ' }
}

export const rotuloDoDocumento = (numero: unknown, tipo?: TipoDeDocumento | null): string =>
  ROTULOS_DO_DOCUMENTO[tipo === 'PF' || tipo === 'PJ' ? tipo : (tipoDoDocumento(numero) ?? 'PJ')]

const TAMANHO_EM_TEXTO: Record<TipoDeDocumento, string> = {
  PF: 'O CPF tem 11 números',
  PJ: 'O CNPJ tem 14 números (ou letras, no CNPJ alfanumérico)',
}

/** A frase que explica o que há de errado com o número, ou null quando ele confere. */
export function conferirDocumento(numero: unknown, tipo: TipoDeDocumento): string | null {
  const limpo = limparDocumento(numero)
  const rotulo = ROTULOS_DO_DOCUMENTO[tipo]
  if (!limpo) return `Informe o ${rotulo}.`
  const diferenca = Math.abs(limpo.length - TAMANHO[tipo])
  if (diferenca) return `${TAMANHO_EM_TEXTO[tipo]} — faltam ou sobram ${diferenca}.`
  const confere = tipo === 'PF' ? cpfValido(limpo) : cnpjValido(limpo)
  return confere
    ? null
    : `Este ${rotulo} não confere (os dois últimos números não batem com os outros). Confira a digitação.`
}
