/*
 * Turns suppliers and expenses into what the screens, the CSV and the printed position need:
 * totals, order, filters and the names typed without a registered supplier. Expenses are first
 * reduced to a summary per supplier, and the other functions look it up by id in `Resumos`.
 * Questions about certificates go to the functions of './certidoes', with the day passed in.
 * Nothing is fetched or saved here.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { centavosParaCsv, dataParaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { compararTexto } from '@/data/texto/basico'
import { formatarCnpj, formatarCpf, tipoDoDocumento } from '@/data/texto/documento'
import type { PosicaoDoFornecedor } from '../papeis/papelPosicaoFornecedores'
import { pagamentosDaDespesa, saldoAPagar } from '../saldoDaDespesa'
import {
  certidoesQueContam,
  pendenciasDasCertidoes,
  proximaValidade,
  situacaoDasCertidoes,
  TIPOS_DE_CERTIDAO,
  validadeDaCertidao,
} from './certidoes'
import type { Fornecedor } from './tipos'

/**
 * Amounts are in cents, and the total is the paid plus the open amount.
 */
export interface ResumoDosLancamentos {
  totalCentavos: number
  pagoCentavos: number
  emAbertoCentavos: number
  lancamentos: number
}

/** Por id do fornecedor. */
export type Resumos = ReadonlyMap<string, ResumoDosLancamentos>

/**
 * Cancelled expenses are left out of both the amounts and the count. The total is not read from
 * `valorCentavos` but added up from payments and balances: 30 paid and 70 open make 100.
 */
export function resumoDosLancamentos(despesas: readonly Despesa[]): ResumoDosLancamentos {
  const valem = despesas.filter(({ status }) => status !== 'Cancelada')
  const pagoCentavos = somaDe(valem.flatMap(pagamentosDaDespesa), ({ valorCentavos }) => valorCentavos)
  const emAbertoCentavos = somaDe(valem, saldoAPagar)
  return { totalCentavos: pagoCentavos + emAbertoCentavos, pagoCentavos, emAbertoCentavos, lancamentos: valem.length }
}

/**
 * One zeroed summary, shared by the suppliers without an entry in the map.
 */
const SEM_LANCAMENTOS = resumoDosLancamentos([])

export const resumoDe = ({ id }: Fornecedor, resumos: Resumos): ResumoDosLancamentos =>
  resumos.get(id) ?? SEM_LANCAMENTOS

/**
 * Returns a new array and leaves the input as it was. A tie gives 0, which is falsy, so the
 * comparison moves on to the name; an unknown `ordem` ends there too.
 */
export function ordenarFornecedores(
  fornecedores: readonly Fornecedor[],
  ordem: string,
  resumos: Resumos,
): Fornecedor[] {
  const gasto = (fornecedor: Fornecedor) => resumoDe(fornecedor, resumos).totalCentavos
  // As text, '9999' sorts after dates with ordinary four-digit years, which puts suppliers without
  // a counting certificate last.
  const validade = (fornecedor: Fornecedor) => proximaValidade(fornecedor) ?? '9999'
  return fornecedores.toSorted(
    (a, b) =>
      (ordem === 'maior-gasto' && gasto(b) - gasto(a)) ||
      (ordem === 'certidao-proxima' && validade(a).localeCompare(validade(b))) ||
      compararTexto(a.nome, b.nome),
  )
}

const DIAS_DO_FILTRO: Record<string, number> = { 'vence-30': 30, 'vence-60': 60 }

interface FiltroDeFornecedores {
  certidao?: string
  comSaldoEmAberto?: boolean
  hoje: Dia
  resumos: Resumos
}

/**
 * A supplier must pass every condition that is switched on. The expiry window starts today, so a
 * certificate already expired does not match it; 'irregular' is the choice that finds those.
 */
export function filtrarFornecedores(fornecedores: readonly Fornecedor[], filtro: FiltroDeFornecedores): Fornecedor[] {
  const { certidao = '', comSaldoEmAberto, hoje, resumos } = filtro
  // Any other choice, 'irregular' included, gives undefined here and turns the date condition off.
  const dias = DIAS_DO_FILTRO[certidao]
  // From 2026-05-01, 'vence-30' reaches 2026-05-31, inclusive.
  const ate = dias && somarDias(hoje, dias)
  return fornecedores.filter(
    fornecedor =>
      (!ate || certidoesQueContam(fornecedor).some(({ validade }) => validade >= hoje && validade <= ate)) &&
      (certidao !== 'irregular' || !situacaoDasCertidoes(fornecedor, hoje).regular) &&
      (!comSaldoEmAberto || resumoDe(fornecedor, resumos).emAbertoCentavos > 0),
  )
}

/** Sem `resumos`, quem exporta não vê as contas: os valores saem em branco, e não zerados. */
export const linhasDoCsvDeFornecedores = (
  fornecedores: readonly Fornecedor[],
  resumos: Resumos | null,
  hoje: Dia,
): LinhaDeCsv[] =>
  fornecedores.map(fornecedor => ({
    Nome: fornecedor.nome,
    Nome_Fantasia: fornecedor.nomeFantasia ?? '',
    Documento: fornecedor.cnpj ?? '',
    Status: fornecedor.ativo === false ? 'Inativo' : 'Ativo',
    Certidoes: situacaoDasCertidoes(fornecedor, hoje).regular ? 'Regular' : 'Irregular',
    ...Object.fromEntries(
      TIPOS_DE_CERTIDAO.map(({ id }) => [`Validade_${id}`, dataParaCsv(validadeDaCertidao(fornecedor, id))]),
    ),
    Total_Gasto_R$: resumos ? centavosParaCsv(resumoDe(fornecedor, resumos).totalCentavos) : '',
    Em_Aberto_R$: resumos ? centavosParaCsv(resumoDe(fornecedor, resumos).emAbertoCentavos) : '',
  }))

/**
 * Only a document recognised as a person's takes the CPF format; everything else goes through the
 * CNPJ one.
 */
export const documentoDoFornecedor = ({ cnpj }: Fornecedor): string =>
  tipoDoDocumento(cnpj) === 'PF' ? formatarCpf(cnpj) : formatarCnpj(cnpj)

export const contatoDoFornecedor = ({ contatoNome, telefone }: Fornecedor): string =>
  [contatoNome, telefone].filter(Boolean).join(' · ')

/**
 * The summary is spread in, so a supplier without expenses is printed with zeros. An empty
 * document or contact becomes null.
 */
export function posicaoDoFornecedor(fornecedor: Fornecedor, resumos: Resumos, hoje: Dia): PosicaoDoFornecedor {
  const situacao = situacaoDasCertidoes(fornecedor, hoje)
  return {
    ...resumoDe(fornecedor, resumos),
    nome: fornecedor.nome,
    cnpj: documentoDoFornecedor(fornecedor) || null,
    contato: contatoDoFornecedor(fornecedor) || null,
    regular: situacao.regular,
    pendencias: pendenciasDasCertidoes(situacao),
  }
}

export interface NomeSolto {
  nome: string
  quantas: number
}

/** Tem um nome digitado e não aponta para o cadastro. As da folha, dos benefícios e do campo não são de fornecedor. */
export const estaSolta = ({ fornecedorId, fornecedorNome, origem, origemCampo, exclusao }: Despesa): boolean =>
  !!fornecedorNome && !fornecedorId && !origem && !origemCampo && !exclusao

/**
 * Grouping uses the exact typed text, so two spellings give two entries. The `!` holds because
 * `estaSolta` requires a name.
 */
export function nomesSoltos(despesas: readonly Despesa[]): NomeSolto[] {
  return [...agruparPor(despesas.filter(estaSolta), ({ fornecedorNome }) => fornecedorNome!)]
    .map(([nome, suas]) => ({ nome, quantas: suas.length }))
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
