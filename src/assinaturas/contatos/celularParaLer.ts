import { soDigitos } from '@/data/texto/basico'
import { mascaraDeTelefone } from '@/data/texto/telefone'

/** O que não é um celular aparece como está guardado. */
export function celularParaLer(celular: string | null): string {
  const digitos = soDigitos(celular).replace(/^55(?=\d{10})/, '')
  return digitos.length === 11 ? mascaraDeTelefone(digitos) : (celular ?? '')
}
