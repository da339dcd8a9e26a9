/*
 * Defines the questions asked of each person's row and the filter that applies them. The tab turns
 * each group into a select, and the switches count people with the same tests, so a number in a
 * confirmation matches what the filter shows. filtrarPessoas gathers the tests for the chosen
 * values and keeps the rows that pass them all.
 */
import { type LinhaDaPessoa, mudaAlgumTema } from './linhasDasPessoas'

/**
 * Only truthiness counts, so a test may return an object, a length or undefined. With an empty
 * conflitos list the length is 0 and the row fails.
 */
export type Teste = (linha: LinhaDaPessoa) => unknown

/** As perguntas que se fazem a cada linha: filtram a lista e dão os números das confirmações. */
export const PERGUNTAS = {
  esocial: {
    muda: ['Muda de sindicato', ({ muda }) => muda],
    semRegua: ['A régua não acha CNPJ', ({ semRegua }) => semRegua],
    igual: ['Nada muda', ({ muda }) => !muda],
  },
  dinheiro: {
    beneficio: ['O benefício mudaria', ({ dinheiro }) => dinheiro.chave.mudaBeneficio],
    piso: ['O piso mudaria', ({ dinheiro }) => dinheiro.chave.mudaPiso],
    adicionais: ['Os adicionais mudariam', ({ dinheiro }) => dinheiro.chave.mudaAdicionais],
    soma: ['A soma mudaria', ({ dinheiro }) => mudaAlgumTema(dinheiro.soma)],
    igual: ['Nada muda', ({ dinheiro }) => !dinheiro.chave.muda],
  },
  porEmpresa: {
    linha: ['Tem categoria por empresa', ({ porEmpresa }) => porEmpresa],
    instrumento: ['Muda de convenção', ({ porEmpresa }) => porEmpresa?.mudaInstrumento],
    esocial: ['Muda no eSocial', ({ porEmpresa }) => porEmpresa?.mudaCnpj],
    dinheiro: ['Muda no dinheiro', ({ dinheiro }) => dinheiro.porEmpresa?.muda],
  },
  variosAcordos: {
    tem: ['Tem mais de um acordo', ({ variosAcordos }) => variosAcordos],
    conflito: ['Dois no mesmo tema', ({ variosAcordos }) => variosAcordos?.conflitos.length],
    dinheiro: ['Muda no dinheiro', ({ dinheiro }) => mudaAlgumTema(dinheiro.variosAcordos)],
  },
  abrangencia: {
    fora: ['Fora de algum acordo', ({ abrangencia }) => abrangencia],
    instrumento: ['Muda de acordo ou convenção', ({ abrangencia }) => abrangencia?.mudaInstrumento],
    esocial: ['Muda no eSocial', ({ abrangencia }) => abrangencia?.mudaCnpj],
    dinheiro: ['Muda no dinheiro', ({ dinheiro }) => dinheiro.abrangencia?.muda],
  },
} satisfies Record<string, Record<string, [rotulo: string, Teste]>>

/**
 * satisfies checks the table's shape but keeps its literal keys, which is why this union is exact
 * and PERGUNTAS.esocial.muda can be read by name.
 */
export type Pergunta = keyof typeof PERGUNTAS

export const ROTULOS_DAS_PERGUNTAS: Readonly<Record<Pergunta, string>> = {
  esocial: 'O eSocial mudaria',
  dinheiro: 'Dinheiro',
  porEmpresa: 'Por empresa',
  variosAcordos: 'Vários acordos',
  abrangencia: 'Abrangência',
}

/**
 * Follows the order in which the groups are declared, which is also the order of the selects in
 * the tab.
 */
export const TODAS_AS_PERGUNTAS = Object.keys(PERGUNTAS) as Pergunta[]

const DO_CADASTRO = ['empresaId', 'postoId', 'cargo', 'motivo'] as const
export type FiltrosDasPessoas = Partial<Record<Pergunta | (typeof DO_CADASTRO)[number], string>>

/**
 * An empty string stands for "no filter", and every field is present from the start.
 */
export const SEM_FILTROS = Object.fromEntries(
  [...DO_CADASTRO, ...TODAS_AS_PERGUNTAS].map(campo => [campo, '']),
) as Required<FiltrosDasPessoas>

export function filtrarPessoas(linhas: readonly LinhaDaPessoa[], filtros: FiltrosDasPessoas): LinhaDaPessoa[] {
  // With esocial set to "muda", only that entry's test is collected. An empty or unknown value
  // matches no entry and so adds no restriction.
  const testes = TODAS_AS_PERGUNTAS.flatMap(pergunta =>
    Object.entries<[string, Teste]>(PERGUNTAS[pergunta]).flatMap(([valor, [, teste]]) =>
      valor === filtros[pergunta] ? teste : [],
    ),
  )
  for (const campo of ['empresaId', 'postoId', 'cargo'] as const)
    if (filtros[campo]) testes.push(linha => linha[campo] === filtros[campo])
  if (filtros.motivo) testes.push(({ r }) => r.motivo === filtros.motivo)
  // With no tests, every is true for any row, so the whole list comes back as a new array.
  return linhas.filter(linha => testes.every(teste => teste(linha)))
}
