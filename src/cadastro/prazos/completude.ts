/*
 * Scores how complete a person's record is, from the fields of the record itself and the required
 * papers in the summary. Each checked item counts once in the total and adds at most one missing
 * entry, so the percentage stays between 0 and 100. A missing entry carries the tab where it
 * belongs.
 */
import type { ChaveDaAba } from '../ficha/tipos'
import type { ResumoDosPapeis } from '../papeis/situacaoDosPapeis'
import type { Funcionario } from '../tipos'
import { ehFreelancer, vinculoPj } from '../vinculo'

export interface ItemQueFalta {
  chave: string
  rotulo: string
  aba: ChaveDaAba
}

export interface Completude {
  /** De 0 a 100. */
  percentual: number
  /** Quantos itens foram conferidos. */
  total: number
  faltando: ItemQueFalta[]
}

interface ItemConferido extends ItemQueFalta {
  /** Basta faltar um. */
  campos: readonly (keyof Funcionario)[]
}

const DE_QUALQUER_UM: readonly ItemConferido[] = [
  { chave: 'cpf', rotulo: 'CPF', aba: 'identificacao', campos: ['cpf'] },
  { chave: 'telefone', rotulo: 'Telefone', aba: 'identificacao', campos: ['tel'] },
  { chave: 'cargo', rotulo: 'Cargo', aba: 'contrato', campos: ['cargo'] },
]

const DO_EMPREGADO: readonly ItemConferido[] = [
  { chave: 'pis', rotulo: 'PIS / NIS', aba: 'identificacao', campos: ['pis'] },
  { chave: 'nascimento', rotulo: 'Nascimento', aba: 'pessoais', campos: ['dataNasc'] },
  { chave: 'endereco', rotulo: 'Endereço', aba: 'endereco', campos: ['cep', 'logradouro', 'cidade', 'uf'] },
  { chave: 'empresa', rotulo: 'Empresa', aba: 'contrato', campos: ['empresaId'] },
  { chave: 'admissao', rotulo: 'Admissão', aba: 'contrato', campos: ['admissao'] },
  { chave: 'salario', rotulo: 'Salário', aba: 'contrato', campos: ['salarioCentavos'] },
  { chave: 'conta', rotulo: 'Conta bancária', aba: 'contrato', campos: ['banco', 'agencia', 'conta'] },
]

/**
 * Zero and NaN count as empty, as does text made of spaces, so a salary of 0 centavos is still
 * missing.
 */
const vazio = (valor: unknown): boolean => !valor || !String(valor).trim()

/** O que ainda falta na ficha e na pasta da pessoa. */
export function completudeDaFicha(ficha: Funcionario, { itens }: Pick<ResumoDosPapeis, 'itens'>): Completude {
  const semContrato = ehFreelancer(ficha) || ficha.vinculo === vinculoPj
  const campos = semContrato ? DE_QUALQUER_UM : [...DE_QUALQUER_UM, ...DO_EMPREGADO]
  const obrigatorios = itens.filter(({ exigencia }) => exigencia.obrigatorio)
  // An address without city and postcode is still one missing item, because `some` stops at the
  // first empty field.
  const faltando: ItemQueFalta[] = [
    ...campos.filter(item => item.campos.some(campo => vazio(ficha[campo]))),
    ...obrigatorios.flatMap(({ exigencia: { tipo, rotulo }, situacao }): ItemQueFalta[] => {
      // A paper is either absent or lacks its date, never both; any other situation counts as
      // complete.
      if (situacao === 'falta-papel') return [{ chave: `papel-${tipo}`, rotulo, aba: 'documentos' }]
      if (situacao !== 'papel-sem-data') return []
      return [{ chave: `validade-${tipo}`, rotulo: `Validade: ${rotulo}`, aba: 'documentos' }]
    }),
  ].map(({ chave, rotulo, aba }) => ({ chave, rotulo, aba }))
  // Three fields apply to everybody, so the divisor is never zero. A freelancer without a phone
  // and with one required paper in order has 1 of 4 missing: 75%.
  const total = campos.length + obrigatorios.length
  return { percentual: Math.round(((total - faltando.length) / total) * 100), total, faltando }
}
