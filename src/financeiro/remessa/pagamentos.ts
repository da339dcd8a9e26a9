/*
 * Turns registered payments into what one bank file accepts: keys in a single written form, one
 * payment per key, and a list of reasons for what cannot go. Grouping and checking both go through
 * chaveDoPagamento, so spellings that normalise to the same key fall in one group, and the form
 * that is checked is the form that was compared.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { soDigitos } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { chavePixPelaForma, chavePixValida } from '../pix/chavePix'
import type { PagamentoDaRemessa } from './tipos'

export const TAMANHO_DA_CHAVE = 99
export const TAMANHO_DA_REFERENCIA = 20

function comoCelular(digitos: string): string | null {
  // Twelve digits or more may carry the country code, so a leading 55 is dropped before counting:
  // 5511987654321 becomes +5511987654321. With ten or eleven digits, a leading 55 is taken as the
  // area code and stays.
  const nacional = digitos.length >= 12 ? digitos.replace(/^55/, '') : digitos
  return [10, 11].includes(nacional.length) ? `+55${nacional}` : null
}

/** Sem o tipo, onze dígitos soltos são um CPF: o celular precisa dos parênteses ou do +55. */
export function normalizarChaveDaRemessa(digitada: string | null | undefined, tipo?: string | null): string {
  const chave = digitada?.trim() ?? ''
  const digitos = soDigitos(chave)
  const documento = limparDocumento(chave)
  if (tipo === 'email' || chave.includes('@')) return chave.toLowerCase()
  if (tipo === 'cpf') return [11, 14].includes(documento.length) ? documento : chave
  if (tipo === 'celular') return comoCelular(digitos) ?? chave
  const pelaForma = chavePixPelaForma(chave)
  // A tipo that gets this far rules out guessing by the number of digits: if the form is not
  // recognised, the trimmed text stays as typed.
  if (tipo || pelaForma !== null) return pelaForma ?? chave
  return [11, 14].includes(digitos.length) ? digitos : (comoCelular(digitos) ?? chave)
}

export const chaveDoPagamento = ({ chavePix, pixTipo }: PagamentoDaRemessa): string =>
  normalizarChaveDaRemessa(chavePix, pixTipo)

export const titulosDoPagamento = ({ id, ids }: PagamentoDaRemessa): string[] => (ids?.length ? ids : id ? [id] : [])

/**
 * O banco recusa, no mesmo arquivo, duas transferências para a mesma chave. O valor por preencher não se junta: sumiria no de outro, e
 * a pessoa ficaria sem o receber.
 */
export function agruparPorChavePix(pagamentos: readonly PagamentoDaRemessa[]): PagamentoDaRemessa[] {
  // A fresh Symbol equals nothing else, so a payment with no amount or no key stays alone in its
  // group.
  const grupos = agruparPor(pagamentos, um => (um.valorCentavos > 0 && chaveDoPagamento(um)) || Symbol())
  return [...grupos.values()].map(grupo => {
    const primeiro = grupo[0]!
    const ids = grupo.flatMap(titulosDoPagamento)
    // Two payments to one key, one with ids [a, b] and the other with id c, count 2 + 1 and give
    // "3 DIARIAS". A filled qtdDiarias wins over the number of ids.
    const qtdDiarias = grupo.reduce((n, um) => n + (um.qtdDiarias || titulosDoPagamento(um).length || 1), 0)
    return {
      ...primeiro,
      id: ids[0],
      ids,
      qtdDiarias,
      valorCentavos: grupo.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
      referencia: qtdDiarias > 1 ? `${qtdDiarias} DIARIAS` : primeiro.referencia,
    }
  })
}

export interface ProblemaDoPagamento {
  nome: string
  cpf?: string
  motivo: string
}

/**
 * Only the first reason found is given; null means the payment can go.
 */
function motivoDoPagamento(pagamento: PagamentoDaRemessa): string | null {
  const chave = chaveDoPagamento(pagamento)
  if (!chave) return 'sem chave PIX cadastrada'
  if (chave.length > TAMANHO_DA_CHAVE)
    return `chave PIX com ${chave.length} caracteres (o campo do banco aceita ${TAMANHO_DA_CHAVE})`
  if (!chavePixValida(chave))
    return `chave PIX "${pagamento.chavePix}" não é um CPF, CNPJ, celular, e-mail nem chave aleatória válida — corrija no cadastro`
  return pagamento.valorCentavos > 0 ? null : 'valor zerado'
}

export const conferirPagamentosDaRemessa = (pagamentos: readonly PagamentoDaRemessa[]): ProblemaDoPagamento[] =>
  pagamentos.flatMap(pagamento => {
    const motivo = motivoDoPagamento(pagamento)
    return motivo ? [{ nome: pagamento.nome, cpf: pagamento.cpf, motivo }] : []
  })
