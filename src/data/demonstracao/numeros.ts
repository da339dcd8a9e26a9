import { cnpjValido, cpfValido, formatarCnpj, formatarCpf } from '../texto/documento'
import type { Sorteio } from './sorteio'

/** O número com os dois dígitos que o fazem conferir. */
function completar(base: string, confere: (numero: string) => boolean): string {
  for (let final = 0; final < 100; final++) {
    const numero = base + String(final).padStart(2, '0')
    if (confere(numero)) return numero
  }
  throw new Error(`Nenhum final serve ao número "${base}".`)
}

export const cpfDeExemplo = (sorteio: Sorteio): string => formatarCpf(completar(sorteio.digitos(9), cpfValido))

// Raízes acima de 99 milhões não foram dadas a empresa nenhuma.
export const cnpjDeExemplo = (sorteio: Sorteio): string =>
  formatarCnpj(completar(`99${sorteio.digitos(6)}0001`, cnpjValido))

const PESOS_DO_PIS = [3, 2, 9, 8, 7, 6, 5, 4, 3, 2]

export function pisDeExemplo(sorteio: Sorteio): string {
  const base = `1${sorteio.digitos(9)}`
  const resto = PESOS_DO_PIS.reduce((soma, peso, i) => soma + peso * Number(base[i]), 0) % 11
  const pis = `${base}${resto < 2 ? 0 : 11 - resto}`
  return `${pis.slice(0, 3)}.${pis.slice(3, 8)}.${pis.slice(8, 10)}-${pis.slice(10)}`
}

// Nenhuma linha móvel começa por 90: é o prefixo das ligações a cobrar.
export const telefoneDeExemplo = (sorteio: Sorteio): string => `(21) 90${sorteio.digitos(3)}-${sorteio.digitos(4)}`
