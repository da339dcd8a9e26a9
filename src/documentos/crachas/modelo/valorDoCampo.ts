/*
 * Works out the text each field shows on a particular badge, from the employee, the company and
 * the issue date. The lookup goes by field key through a table of small readers, and the result is
 * always a string. Missing data, and fields drawn as figures, end up as empty text.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import type { DadosDoCracha } from '../tipos'
import type { ChaveDoCampo } from './catalogoDeCampos'

/**
 * Kept in lower case, because the parts of the name are lowered before the lookup.
 */
const PARENTESCO = new Set(['filho', 'filha', 'junior', 'júnior', 'jr', 'jr.', 'neto', 'neta', 'sobrinho', 'sobrinha'])

/** O primeiro nome e o último sobrenome: "João Batista Lima Filho" é "João Lima". */
export function nomeDeGuerra({ nome = '' }: Pick<Funcionario, 'nome'> | { nome?: string }): string {
  const partes = nome.trim().split(/\s+/)
  // The first part is set aside, so it can't be repeated as the surname: "Maria" stays "Maria",
  // and "Ana Neto" gives just "Ana".
  const ultimo = partes.slice(1).findLast(parte => !PARENTESCO.has(parte.toLowerCase()))
  return [partes[0], ultimo].filter(Boolean).join(' ')
}

type Valor = (dados: DadosDoCracha) => unknown

/**
 * Builds a reader for one property of the record; without an employee it gives undefined, which
 * valorDoCampo turns into empty text.
 */
const daFicha =
  (campo: keyof Funcionario): Valor =>
  ({ funcionario }) =>
    funcionario?.[campo]

/**
 * Free text is missing here because valorDoCampo answers it from the element's own content.
 */
const VALORES: Partial<Record<ChaveDoCampo, Valor>> = {
  nome: daFicha('nome'),
  nomeGuerra: ({ funcionario }) => nomeDeGuerra(funcionario ?? {}),
  funcao: daFicha('cargo'),
  cnv: daFicha('cnvNumero'),
  validade: ({ funcionario }) => diaBr(funcionario?.cnvValidade),
  emissao: ({ emissaoISO }) => diaBr(emissaoISO),
  cpf: daFicha('cpf'),
  rg: daFicha('rg'),
  admissao: ({ funcionario }) => diaBr(funcionario?.admissao),
  matricula: daFicha('matricula'),
  tipoSanguineo: daFicha('tipoSanguineo'),
  // Blank names are filtered out before joining, so a single parent on record leaves no empty
  // line.
  filiacao: ({ funcionario }) => [funcionario?.nomePai, funcionario?.nomeMae].filter(nome => nome?.trim()).join('\n'),
  nomePai: daFicha('nomePai'),
  nomeMae: daFicha('nomeMae'),
  registroDpf: daFicha('registroDpf'),
  empresaNome: ({ empresa }) => empresa?.nome,
  empresaCnpj: ({ empresa }) => empresa?.cnpj,
  empresaEndereco: ({ empresa }) => empresa?.endereco,
  empresaTelefone: ({ empresa }) => empresa?.telefone,
}

/** O texto de um campo num crachá; vazio para o que falta e para o que se desenha como figura. */
export const valorDoCampo = (chave: ChaveDoCampo, dados: DadosDoCracha, conteudo?: string): string =>
  chave === 'texto' ? (conteudo ?? '') : String(VALORES[chave]?.(dados) ?? '')
