/*
 * Generates the sample clients, posts and 5000 people from short word lists. Each person is
 * computed from an index alone, with no random numbers, so a given index keeps its data between
 * loads and other code can rely on it.
 */
import { somarDias } from '@/data/calendario/dias'

const NOMES =
  'Ana,Antônio,Beatriz,Carlos,Célia,Davi,Érica,Fábio,Helena,João,José,Lúcia,Márcio,Maria,Otávio,Zélia'.split(',')
const DO_MEIO = 'Abreu,Aparecida,Batista,Brandão,Cristina,das Graças,Gonçalves,Nogueira,Paiva,Queiroz,Sampaio'.split(
  ',',
)
const DO_FIM = 'Araújo,da Conceição,da Silva,de Oliveira,dos Santos,Ferreira,Lima,Moura,Pereira,Souza,Xavier'.split(',')
const CARGOS = [
  'Auxiliar de limpeza',
  'Controlador de acesso',
  'Líder de equipe',
  'Porteiro',
  'Recepcionista',
  'Vigilante',
]
const LUGARES = ['Bairro Alto', 'Boa Vista', 'Centro', 'Jardim América', 'Lapa', 'Porto', 'Santa Clara', 'Vila Nova']

export interface PostoDeExemplo {
  id: string
  nome: string
  clienteId: string
  status: string
}

export const CLIENTES = ['Condomínio Aurora', 'Hospital São Lucas', 'Mercado Bom Preço', 'Shopping do Vale'].map(
  (nome, i) => ({ id: `cliente-${i}`, nome }),
)
export const EMPRESAS = [
  { id: 'guarda', nome: 'Guarda Patrimonial Ltda' },
  { id: 'limpeza', nome: 'Limpeza e Conservação Ltda' },
]
/**
 * Four clients times eight places give 32 posts; the last place of each client is the inactive
 * one.
 */
export const POSTOS: PostoDeExemplo[] = CLIENTES.flatMap((cliente, c) =>
  LUGARES.map((lugar, i) => ({
    id: `posto-${c}-${i}`,
    nome: `${cliente.nome} — ${lugar}`,
    clienteId: cliente.id,
    status: i === 7 ? 'Inativo' : 'Ativo',
  })),
)

const SITUACOES = ['Ativo', 'Ativo', 'Ativo', 'Ativo', 'Ativo', 'Ativo', 'Férias', 'Ativo', 'Afastado'] as const

/**
 * Wraps n around the list; it needs a non-empty list and a non-negative integer.
 */
const um = <T>(lista: readonly T[], n: number) => lista[n % lista.length]!

/**
 * The multipliers and shifts make the lists advance at different paces, so names, roles and posts
 * don't repeat in step. For i = 41, the post index is 534 % 32 = 22 and the role index 51 % 6 = 3,
 * Porteiro.
 */
function pessoaDeExemplo(i: number) {
  const posto = um(POSTOS, i * 13 + (i % 5))
  const matricula = String(1000 + i)
  const cargo = um(CARGOS, i + (i >> 2))
  return {
    id: `pessoa-${i}`,
    nome: `${um(NOMES, i * 7 + (i >> 4))} ${um(DO_MEIO, i * 5 + (i >> 3))} ${um(DO_FIM, i * 3 + (i >> 5))}`,
    matricula,
    cargo,
    paraBuscar: `${matricula} ${cargo} ${posto.nome}`,
    status: um(SITUACOES, i),
    empresaId: um(EMPRESAS, i >> 1).id,
    admissao: somarDias('2019-02-01', (i * 37) % 1800),
    salarioCentavos: 162_000 + ((i * 971) % 240) * 1000,
    posto,
  }
}

export type PessoaDeExemplo = ReturnType<typeof pessoaDeExemplo>

export const PESSOAS = Array.from({ length: 5000 }, (_, i) => pessoaDeExemplo(i))
