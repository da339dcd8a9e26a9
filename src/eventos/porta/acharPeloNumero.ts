import type { Prestador } from '@/cadastro/prestador'
import { soDigitos } from '@/data/texto/basico'

const MENOR_NUMERO = 10

export type AchadoPeloNumero = { pessoa: Prestador } | { falta: 'numero' | 'cadastro' | 'cpf' }

/** De quem é o CPF ou o telefone digitado. O CPF igual vem antes; um telefone de duas pessoas não diz qual delas chegou. */
export function acharPeloNumero(digitado: string, pessoas: readonly Prestador[]): AchadoPeloNumero {
  const numero = soDigitos(digitado)
  if (numero.length < MENOR_NUMERO) return { falta: 'numero' }
  const doCpf = pessoas.find(({ cpf, juntadaEm }) => !juntadaEm && soDigitos(cpf) === numero)
  if (doCpf) return { pessoa: doCpf }
  const doTelefone = pessoas.filter(p => !p.juntadaEm && soDigitos(p.telefone).endsWith(numero))
  if (doTelefone.length > 1) return { falta: 'cpf' }
  return doTelefone[0] ? { pessoa: doTelefone[0] } : { falta: 'cadastro' }
}
