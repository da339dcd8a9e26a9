import { CNPJS_DE_EXEMPLO } from './conjunto'

const CPF_DE_EXEMPLO = /^111\.222\.333-0\d$/

export const DONOS = { clienteId: 'clientes', postoId: 'postos', funcionarioId: 'funcionarios' } as const
export type CampoDoDono = keyof typeof DONOS
type ColecaoDoDono = (typeof DONOS)[CampoDoDono]

interface ColecaoComExemplos {
  rotulo: string
  /** Sendo de exemplo quem um destes campos cita, o registro também é. */
  herdaDe: readonly CampoDoDono[]
}

/** Na ordem em que a limpeza os mostra. */
export const COLECOES_COM_EXEMPLOS = {
  clientes: { rotulo: 'Clientes (demo)', herdaDe: [] },
  postos: { rotulo: 'Postos dos clientes demo', herdaDe: ['clienteId'] },
  funcionarios: { rotulo: 'Colaboradores fictícios', herdaDe: [] },
  escalas: { rotulo: 'Escalas deles', herdaDe: ['funcionarioId', 'postoId'] },
  pontos: { rotulo: 'Batidas de ponto deles', herdaDe: ['funcionarioId'] },
  ocorrencias: { rotulo: 'Ocorrências deles', herdaDe: ['funcionarioId'] },
  biometria: { rotulo: 'Biometrias faciais deles', herdaDe: ['funcionarioId'] },
  frequencia_ajustes: { rotulo: 'Ajustes de frequência deles', herdaDe: ['funcionarioId'] },
  faturas: { rotulo: 'Faturas dos clientes demo', herdaDe: ['clienteId'] },
  despesas: { rotulo: 'Despesas dos postos demo', herdaDe: ['postoId'] },
  auditorias: { rotulo: 'Auditorias dos postos demo', herdaDe: ['postoId'] },
  chamados: { rotulo: 'Chamados dos postos demo', herdaDe: ['postoId'] },
  avisos: { rotulo: 'Avisos de exemplo', herdaDe: [] },
  estoque: { rotulo: 'Itens de estoque de exemplo', herdaDe: [] },
} as const satisfies Record<string, ColecaoComExemplos>

export type NomeDaColecao = keyof typeof COLECOES_COM_EXEMPLOS

type Campos = Readonly<Record<string, unknown>>
/** O registro de outra coleção que um campo cita. */
export type AcharDono = (colecao: ColecaoDoDono, id: unknown) => Campos | null | undefined

const temNumeroDeExemplo = (colecao: NomeDaColecao, { cnpj, cpf }: Campos): boolean =>
  (colecao === 'clientes' && CNPJS_DE_EXEMPLO.some(deExemplo => deExemplo === cnpj)) ||
  (colecao === 'funcionarios' && typeof cpf === 'string' && CPF_DE_EXEMPLO.test(cpf))

/** A mesma pergunta na análise, que olha tudo, e no servidor, antes de apagar cada um. */
export const ehDeExemplo = (colecao: NomeDaColecao, registro: Campos, achar: AcharDono): boolean =>
  registro.demo === true ||
  temNumeroDeExemplo(colecao, registro) ||
  COLECOES_COM_EXEMPLOS[colecao].herdaDe.some((campo: CampoDoDono) => {
    const dono = achar(DONOS[campo], registro[campo])
    return !!dono && ehDeExemplo(DONOS[campo], dono, achar)
  })
