/*
 * Maps the fields that identify a person to the labels shown for them; the type and the list both
 * come from its keys, so one new entry extends all three.
 */
import type { Funcionario } from '../tipos'

/** O que diz que duas fichas são da mesma pessoa. */
export const rotulosDosCamposDaFicha = {
  cpf: 'CPF',
  rg: 'RG',
  pis: 'PIS',
  tel: 'telefone',
  email: 'e-mail',
  nomeMae: 'nome da mãe',
  dataNasc: 'data de nascimento',
  cnvNumero: 'número da CNV',
  cnvValidade: 'validade da CNV',
  fotoUrl: 'foto',
} as const satisfies Partial<Record<keyof Funcionario, string>>

export type CampoDeIdentidade = keyof typeof rotulosDosCamposDaFicha
export const camposDeIdentidade = Object.keys(rotulosDosCamposDaFicha) as CampoDeIdentidade[]
