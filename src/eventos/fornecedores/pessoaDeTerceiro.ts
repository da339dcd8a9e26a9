/*
 * Holds the rules for a supplier's person that the house's form and the team page share. A form is
 * first judged by `problemaDaPessoa`, and then `pessoaParaGravar` brings it to the shape that is
 * stored; the second does not validate, so the check has to come before it. `jaNaEquipe` relies on
 * that stored shape to compare CPFs.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { normalizarChave } from '@/data/chaves/catalogo'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { semMascaraDeTelefone } from '@/data/texto/telefone'
import type { PessoaDeTerceiro } from '../tipos'

export const VINCULOS = [
  { id: 'clt', nome: 'CLT, com carteira assinada' },
  { id: 'autonomo', nome: 'Autônomo' },
  { id: 'socio', nome: 'Sócio da empresa' },
  { id: 'temporario', nome: 'Temporário' },
] as const

export interface FormularioDaPessoa {
  nome: string
  cpf: string
  funcao: string
  telefone: string
  vinculo: string
  declaraCarteira: boolean
  dataNascimento: string
  placa: string
}

export const PESSOA_EM_BRANCO: FormularioDaPessoa = {
  nome: '',
  cpf: '',
  funcao: '',
  telefone: '',
  vinculo: '',
  declaraCarteira: false,
  dataNascimento: '',
  placa: '',
}

/**
 * The fifth character may be a letter or a digit, so both ABC1234 and ABC1D23 pass.
 */
const PLACA = /^[A-Z]{3}\d[A-Z\d]\d{2}$/

/** O que a casa e a página da equipe cobram do mesmo jeito; o primeiro problema, ou nulo. */
export function problemaDaPessoa(form: FormularioDaPessoa): string | null {
  const nome = form.nome.trim()
  if (nome.length < 5 || !nome.includes(' ')) return 'Escreva o nome completo da pessoa.'
  if (!cpfValido(soDigitos(form.cpf))) return 'CPF inválido — confira os números.'
  if (!form.funcao.trim()) return 'Diga o que a pessoa faz no evento.'
  const telefone = soDigitos(form.telefone)
  // The phone is optional, but once it has digits it needs at least ten: two of area code and
  // eight of number.
  if (telefone && telefone.length < 10) return 'Telefone incompleto (use o DDD).'
  // Days written as year, month and day compare as text in calendar order, so `>` is enough to
  // refuse a future date.
  if (form.dataNascimento && (!ehDiaIso(form.dataNascimento) || form.dataNascimento > hoje()))
    return 'Confira a data de nascimento.'
  // Tests the normalised plate, the same form that gets stored.
  if (form.placa.trim() && !PLACA.test(normalizarChave('placa', form.placa))) return 'Confira a placa do veículo.'
  return null
}

/**
 * A declaration left ticked after the bond changes from 'clt' to another does not count.
 */
export const temCarteira = ({ vinculo, declaraCarteira }: Pick<PessoaDeTerceiro, 'vinculo' | 'declaraCarteira'>) =>
  vinculo === 'clt' && declaraCarteira

export const pessoaParaGravar = (form: FormularioDaPessoa) => ({
  nome: form.nome.trim().replace(/\s+/g, ' '),
  cpf: soDigitos(form.cpf),
  funcao: form.funcao.trim(),
  telefone: semMascaraDeTelefone(form.telefone),
  vinculo: form.vinculo,
  declaraCarteira: temCarteira(form),
  dataNascimento: form.dataNascimento as PessoaDeTerceiro['dataNascimento'],
  placa: form.placa.trim() ? normalizarChave('placa', form.placa) : '',
})

/**
 * `menosEsta` leaves out the person being edited, who would otherwise be found as a duplicate of
 * themselves.
 */
export const jaNaEquipe = (
  pessoas: readonly PessoaDeTerceiro[],
  empresaId: string,
  cpf: string,
  menosEsta?: string,
): PessoaDeTerceiro | undefined =>
  pessoas.find(p => p.ativo && p.empresaId === empresaId && p.id !== menosEsta && p.cpf === soDigitos(cpf))
