/*
 * Builds the fixed catalogue of what can be pending and decides which roles see each entry. Small
 * builders fill in what the rules of a sector share, the dp ones are derived from the register's
 * deadline types, and the four lists join in REGUAS, on which the lookup by id and the filter by
 * sector rest. Visibility combines a rule's own roles with the roles allowed for each sensitive
 * kind it carries, so both have to be right when a rule is added.
 */
import { tiposDePrazoDoDp } from '@/cadastro/prazos/tiposDePrazo'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import type { PapelDoGestor, SetorDoGestor } from './setores'

/** O que uma régua pode mostrar de delicado, e a quem. */
const QUEM_VE = {
  dinheiro: ['Admin', 'Financeiro'],
  saude: ['Admin', 'RH'],
  pessoal: ['Admin', 'RH', 'Financeiro', 'Operacional'],
} as const satisfies Record<string, readonly PapelDoGestor[]>
/**
 * Taken from the table's keys, so a new kind can't be used in a rule before it has its list of
 * roles.
 */
export type Sensibilidade = keyof typeof QUEM_VE

/** Uma espécie de pendência que o Gestor acompanha. */
export interface ReguaDoGestor {
  /** O setor, um ponto e a chave. */
  id: string
  setor: SetorDoGestor
  rotulo: string
  colecaoDeOrigem: ColecaoConhecida
  /**
   * Necessary but not sufficient: the kinds in sensivel can narrow this further, never widen it.
   */
  papeisQueVeem: readonly PapelDoGestor[]
  /**
   * Each kind adds one more list in which the person needs a role. With ['pessoal', 'saude'], RH
   * is in both lists, while Financeiro is in the first and not in the second, so it is kept out
   * even if papeisQueVeem named it.
   */
  sensivel: readonly Sensibilidade[]
  /** A tela em que se resolve. */
  destino: string
  /** Quem acha a pendência. */
  vigia: string
}

const DINHEIRO: readonly PapelDoGestor[] = ['Admin', 'Financeiro']
/**
 * Both roles are also in the 'pessoal' list, so that kind takes nobody away from the operations
 * rules.
 */
const CAMPO: readonly PapelDoGestor[] = ['Admin', 'Operacional']

const financeira = (chave: string, rotulo: string, destino: string): ReguaDoGestor => ({
  id: `financeiro.${chave}`,
  setor: 'financeiro',
  rotulo,
  destino,
  colecaoDeOrigem: 'despesas',
  papeisQueVeem: DINHEIRO,
  sensivel: ['dinheiro'],
  vigia: 'Checkup do financeiro',
})

/** As chaves são as do checkup do financeiro, até os dois-pontos. */
const DO_FINANCEIRO = [
  financeira('sem-categoria', 'Contas sem categoria', 'despesas?pend=sem-categoria'),
  financeira('sem-empresa', 'Contas sem empresa', 'despesas?pend=sem-empresa'),
  financeira('sem-centro-de-custo', 'Custo sem posto nem centro', 'despesas?pend=sem-centro-de-custo'),
  financeira('pago-sem-conciliacao', 'Contas pagas sem conciliação', 'despesas?pend=pago-sem-conciliacao'),
  financeira('sem-anexo', 'Contas pagas sem comprovante', 'despesas?pend=sem-anexo'),
  financeira('faturas-vencidas', 'Faturas vencidas', 'faturas?f=vencidas'),
  financeira('faturas-previstas', 'Faturas antigas por emitir', 'faturas?f=previstas'),
  financeira('creditos', 'Créditos de retenção que prescrevem', 'creditos-retencao'),
  financeira('extrato', 'Extratos por conciliar', 'conciliacao'),
  financeira('folha', 'Folha por lançar no Contas a Pagar', 'prefolha'),
  financeira('duas-fontes', 'Benefício pago pela folha e pelo pedido', 'prefolha'),
  financeira('nenhuma-fonte', 'Benefício que ninguém está pagando', 'prefolha'),
  financeira('pedidos-sem-conta', 'Pedidos de benefício sem a conta a pagar', 'beneficios-pedidos'),
  financeira('dobro', 'Benefícios comprados em dobro', 'beneficios-pedidos'),
]

/**
 * Deadline types listed here lose Financeiro as a reader and gain the 'saude' kind. One left out
 * is treated as merely personal.
 */
const FALAM_DE_SAUDE: ReadonlySet<string> = new Set(['aso', 'cat', 'afastamento-15', 'inss', 'esocial-afastamento'])

/**
 * One rule per deadline type: a type added to the register becomes a rule with no change here,
 * visible to Admin, RH and Financeiro unless it is also in the health set.
 */
const DO_DP = tiposDePrazoDoDp.map(({ tipo, rotulo }): ReguaDoGestor => {
  const saude = FALAM_DE_SAUDE.has(tipo)
  return {
    id: `dp.${tipo}`,
    setor: 'dp',
    rotulo,
    destino: `prazos-dp?tipo=${tipo}`,
    colecaoDeOrigem: 'funcionarios',
    papeisQueVeem: saude ? ['Admin', 'RH'] : ['Admin', 'RH', 'Financeiro'],
    sensivel: saude ? ['pessoal', 'saude'] : ['pessoal'],
    vigia: 'Prazos do DP',
  }
})

/**
 * Leaves out id, setor, papeisQueVeem and sensivel, which the builders fix; that is why they can
 * spread it last without a caller's literal replacing them.
 */
type Curta = Pick<ReguaDoGestor, 'rotulo' | 'colecaoDeOrigem' | 'destino' | 'vigia'>

const daOperacao = (chave: string, regua: Curta): ReguaDoGestor => ({
  id: `operacoes.${chave}`,
  setor: 'operacoes',
  papeisQueVeem: CAMPO,
  sensivel: ['pessoal'],
  ...regua,
})

const DAS_OPERACOES = [
  daOperacao('vagas', {
    rotulo: 'Vagas abertas na escala',
    colecaoDeOrigem: 'escalas',
    destino: 'agenda-escala',
    vigia: 'Agenda da Escala',
  }),
  daOperacao('sem-comparecimento', {
    rotulo: 'Turnos sem sinal de quem devia chegar',
    colecaoDeOrigem: 'turnos',
    destino: 'agenda-escala',
    vigia: 'Alarme de falta',
  }),
  daOperacao('sem-registro', {
    rotulo: 'Turnos sem nada que confirme a presença',
    colecaoDeOrigem: 'turnos',
    destino: 'agenda-escala',
    vigia: 'Alarme de falta',
  }),
  daOperacao('chamados', {
    rotulo: 'Chamados de clientes em aberto',
    colecaoDeOrigem: 'chamados',
    destino: 'chamados',
    vigia: 'Chamados',
  }),
  daOperacao('acoes-corretivas', {
    rotulo: 'Correções de checklist atrasadas',
    colecaoDeOrigem: 'checklists_acoes',
    destino: 'tarefas?aba=correcoes',
    vigia: 'Checklists',
  }),
]

const doComercial = (chave: string, regua: Curta): ReguaDoGestor => ({
  id: `comercial.${chave}`,
  setor: 'comercial',
  papeisQueVeem: DINHEIRO,
  sensivel: ['dinheiro'],
  ...regua,
})
/**
 * The const assertion keeps 'contratos' a literal type, so it can still be checked as a collection
 * name after the spread.
 */
const dosContratos = { colecaoDeOrigem: 'contratos', destino: 'contratos', vigia: 'Contratos' } as const

const DO_COMERCIAL = [
  doComercial('contratos-terminando', { ...dosContratos, rotulo: 'Contratos que terminam logo' }),
  doComercial('contratos-vencidos', { ...dosContratos, rotulo: 'Contratos vencidos que seguem ativos' }),
  doComercial('reajustes', { ...dosContratos, rotulo: 'Reajustes de contrato a fazer' }),
  doComercial('leads-parados', {
    rotulo: 'Leads parados',
    colecaoDeOrigem: 'oportunidades',
    destino: 'vendas',
    vigia: 'CRM & Vendas',
  }),
]

/**
 * The order here is the order in which reguasDoSetor and reguasQuePodeVer return their results.
 */
export const REGUAS: readonly ReguaDoGestor[] = [...DO_FINANCEIRO, ...DO_DP, ...DAS_OPERACOES, ...DO_COMERCIAL]
/**
 * Ids must be unique across sectors: with a repeated one, the map would keep the last rule while
 * the list kept both.
 */
export const reguasPorId: ReadonlyMap<string, ReguaDoGestor> = new Map(REGUAS.map(regua => [regua.id, regua]))

export const reguasDoSetor = (setor: SetorDoGestor): ReguaDoGestor[] => REGUAS.filter(regua => regua.setor === setor)

/** Um papel só vê a régua se vê também tudo o que ela traz de delicado. */
export const papeisVeemARegua = (
  { papeisQueVeem, sensivel }: Pick<ReguaDoGestor, 'papeisQueVeem' | 'sensivel'>,
  papeis: readonly string[],
): boolean =>
  [papeisQueVeem, ...sensivel.map(tipo => QUEM_VE[tipo])].every(podem => podem.some(papel => papeis.includes(papel)))
