/*
 * Turns the receipts read from spreadsheets into rows that say whether each one goes in, goes in
 * with warnings or stays out. A receipt is first matched to a person, then converted to a payslip,
 * and then tested for unreadable cells and repetition; one that passes goes on to
 * conferirContracheque. The rows keep the order of the receipts, and the summary is counted over
 * the finished rows.
 */
import { conferirContracheque } from '../conferirContracheque'
import { idDoContracheque } from '../contracheque'
import { empresaDoContracheque } from '../contrachequeDoMes'
import type { DocumentoDePagamento } from '../documento'
import { type CadastrosDaImportacao, procuradorDePessoas } from './acharPessoa'
import { COLUNAS } from './colunas'
import { contrachequeDoRecibo } from './contrachequeDoRecibo'
import type { ReciboImportado, TipoDaImportacao } from './tipos'

export interface LinhaDaImportacao {
  /**
   * Index of the receipt as text, so it identifies a row only within the list built by the same
   * call.
   */
  chave: string
  recibo: ReciboImportado
  situacao: 'vai' | 'aviso' | 'fora'
  fora: string[]
  avisos: string[]
  /**
   * Null when no person was found. A row left out for another reason still carries the payslip and
   * both ids, which lets the plan know that the person was in the file.
   */
  contracheque: DocumentoDePagamento | null
  funcionarioId: string | null
  empresaId: string | null
  /**
   * Also false for rows left out, because their payslip is not put through the check.
   */
  naoFecha: boolean
}

const QUANTIAS = [
  ...(['totalProventos', 'totalDescontos', 'liquido'] as const),
  ...(['salarioBase', 'baseInss', 'baseFgts', 'fgtsMes', 'baseIrrf'] as const),
]

/**
 * NaN marks a cell that could not be read. A null or absent amount is not NaN and raises no
 * defect, and each message quotes the first name the column has in COLUNAS.
 */
function defeitosDoRecibo(recibo: ReciboImportado): string[] {
  const ilegiveis = [
    ...recibo.verbas.filter(verba => [verba.provento, verba.desconto].some(Number.isNaN)).map(v => v.descricao),
    ...QUANTIAS.filter(campo => Number.isNaN(recibo[campo])).map(campo => COLUNAS[campo][0]),
  ]
  return [
    ...(recibo.competencia ? [] : ['Não consegui ler a competência.']),
    ...ilegiveis.map(onde => `Não consegui ler o valor de "${onde}".`),
  ]
}

export function linhasDaImportacao(
  recibos: readonly ReciboImportado[],
  tipo: TipoDaImportacao,
  cadastros: CadastrosDaImportacao,
): LinhaDaImportacao[] {
  const procurar = procuradorDePessoas(cadastros)
  // Ids of the receipts already accepted. A receipt with defects does not claim its id, so if the
  // first of two is unreadable and the second is good, the second goes in.
  const vistos = new Set<string>()
  return recibos.map((recibo, i): LinhaDaImportacao => {
    const linha = { chave: String(i), recibo, avisos: [], contracheque: null, funcionarioId: null, empresaId: null }
    const deFora = (fora: string[]): LinhaDaImportacao => ({ ...linha, fora, situacao: 'fora', naoFecha: false })
    const achada = procurar(recibo)
    if (typeof achada === 'string') return deFora([achada])
    const contracheque = contrachequeDoRecibo(recibo, tipo, empresaDoContracheque(achada.empresa))
    const achados = { contracheque, funcionarioId: achada.ficha.id, empresaId: achada.empresa.id }
    const id = idDoContracheque(achados.empresaId, recibo.competencia, contracheque.tipo, achados.funcionarioId)
    const fora = defeitosDoRecibo(recibo)
    if (vistos.has(id)) fora.push('Esta pessoa já tem um recibo desta competência na importação: vale o primeiro.')
    if (fora.length) return { ...deFora(fora), ...achados }
    vistos.add(id)
    const { fecha, motivos } = conferirContracheque(contracheque)
    // Warnings from the person lookup count too: a payslip that closes can still end as 'aviso'.
    const avisos = [...motivos, ...achada.avisos]
    return { ...linha, ...achados, avisos, fora, situacao: avisos.length ? 'aviso' : 'vai', naoFecha: !fecha }
  })
}

export function resumoDaImportacao(linhas: readonly LinhaDaImportacao[]) {
  const em = (situacao: LinhaDaImportacao['situacao']) => linhas.filter(linha => linha.situacao === situacao).length
  // Rows left out may hold a NaN net amount, which would turn the whole sum into NaN. Of the rest,
  // only those that close are added: 1900 closing and 500 not closing give 1900.
  const entram = linhas.filter(({ situacao }) => situacao !== 'fora')
  return {
    total: linhas.length,
    vai: em('vai'),
    aviso: em('aviso'),
    fora: em('fora'),
    naoFecham: entram.filter(({ naoFecha }) => naoFecha).length,
    liquido: entram.reduce((soma, { naoFecha, recibo }) => soma + (naoFecha ? 0 : recibo.liquido), 0),
    competencias: [...new Set(linhas.flatMap(({ recibo }) => recibo.competencia || []))].sort(),
  }
}
