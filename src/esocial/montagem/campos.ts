import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import { ErroDeCampo } from './xml'

/** Sem limite, só apara: é como se vê se um texto foi preenchido. */
export function cortarTexto(texto: unknown, limite?: number): string {
  const aparado = String(texto ?? '').trim()
  return limite === undefined ? aparado : [...aparado].slice(0, limite).join('').trimEnd()
}

export function dataDoCampo(valor: unknown, campo: string): Dia {
  if (!ehDiaIso(valor)) throw new ErroDeCampo(campo, `data inválida ("${valor ?? ''}")`)
  return valor
}

export function valorDoCampo(centavos: unknown, campo: string): string {
  if (!Number.isSafeInteger(centavos)) throw new ErroDeCampo(campo, `valor inválido ("${centavos ?? ''}")`)
  return decimalDosCentavos(centavos as number)
}

export const simOuNao = (valor: unknown): 'S' | 'N' => (valor === true ? 'S' : 'N')

/** Conta posições, e não dígitos: o CNPJ pode ter letras. */
export const temFormaDeCnpj = (texto: unknown): boolean => /^[0-9A-Z]{12}\d{2}$/.test(limparDocumento(texto))
