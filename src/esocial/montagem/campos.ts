import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { horaDoInstante, partesNoFuso } from '@/data/calendario/fuso'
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

/** O empregador com CNPJ (tipo 1) se identifica pela raiz. */
export const raizDaInscricao = (tpInsc: number, inscricao: unknown): string =>
  limparDocumento(inscricao).slice(0, tpInsc === 1 ? 8 : undefined)

const DIA_E_HORA = /^(\d{4}-\d{2}-\d{2})(?:[T ](\d{2}:\d{2})(?::\d{2}(?:\.\d+)?)?(Z|[+-]\d{2}:?\d{2})?)?$/

/** Com fuso, o instante é trazido ao horário de São Paulo; sem, vale como foi escrito. */
export function diaEHoraDoFato(texto: unknown): { dia: Dia; hora: string | null } | null {
  const aparado = cortarTexto(texto)
  const [, dia, hora = null, fuso] = DIA_E_HORA.exec(aparado) ?? []
  if (!ehDiaIso(dia)) return null
  if (!fuso) return { dia, hora }
  const instante = Date.parse(aparado.replace(' ', 'T'))
  return Number.isNaN(instante)
    ? null
    : { dia: partesNoFuso(instante).dataISO, hora: horaDoInstante(new Date(instante)) }
}
