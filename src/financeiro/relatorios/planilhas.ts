/*
 * Prepares the spreadsheet rows of the three reports from the same data that goes to paper. Each
 * function returns a file name carrying the period and a list of rows whose keys are the column
 * headings. Amounts in cents go through centavosParaCsv, and a value that does not exist becomes
 * an empty cell instead of a zero.
 */
import { centavosParaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { textoDaCelula } from '@/data/planilha/celula'
import type { CurvaAbc } from './curvaAbc'
import type { ExtratoDeTerceiro } from './extratoDeTerceiro'
import { NOME_DO_LADO } from './papelDaCurvaAbc'
import { movimentoDoExtrato } from './papelDoExtratoDeTerceiro'
import type { RelatorioDePrazos } from './prazosMedios'

export interface Planilha {
  nome: string
  linhas: LinhaDeCsv[]
}

/**
 * Clients and suppliers share one sheet, told apart by the Lado column, with clients first because
 * Object.entries keeps the order written. A null average leaves the cell blank, whereas an average
 * of 0 days is kept, since ?? does not replace zero.
 */
export const planilhaDosPrazos = ({ porCliente, porFornecedor, deDia, ateDia }: RelatorioDePrazos): Planilha => ({
  nome: `prazos-medios-${deDia}-a-${ateDia}`,
  linhas: Object.entries({ Cliente: porCliente, Fornecedor: porFornecedor }).flatMap(([Lado, grupos]) =>
    grupos.map(grupo => ({
      Lado,
      Nome: grupo.nome,
      Principal_R$: centavosParaCsv(grupo.principalCentavos),
      Lancamentos: grupo.lancamentos,
      Prazo_medio_dias: textoDaCelula(grupo.prazoMedioDias ?? ''),
      Atraso_medio_dias: textoDaCelula(grupo.atrasoMedioDias ?? ''),
      Pago_com_atraso_R$: centavosParaCsv(grupo.emAtrasoCentavos),
    })),
  ),
})

/**
 * The name column changes its heading with the side, "Cliente" or "Fornecedor". For a newcomer
 * both previous columns are blank, which keeps "was not there" distinct from "was worth zero".
 */
export const planilhaDaCurva = ({ lado, itens, periodo }: CurvaAbc): Planilha => ({
  nome: `curva-abc-${lado}-${periodo.deDia}-a-${periodo.ateDia}`,
  linhas: itens.map(item => ({
    Classe: item.classe,
    [NOME_DO_LADO[lado]]: item.nome,
    Valor_R$: centavosParaCsv(item.valorCentavos),
    Participacao_pct: textoDaCelula(item.pct),
    Acumulado_pct: textoDaCelula(item.acumuladoPct),
    Lancamentos: item.lancamentos,
    Ticket_medio_R$: centavosParaCsv(item.ticketMedioCentavos),
    Valor_antes_R$: item.anterior ? centavosParaCsv(item.anterior.valorCentavos) : '',
    Classe_antes: item.anterior?.classe ?? '',
    Mudanca: item.mudanca,
  })),
})

/**
 * Uses the linhas of movimentoDoExtrato, so the first row is the opening balance. The closing line
 * is not exported: the final balance is read from the last row.
 */
export const planilhaDoExtrato = (x: ExtratoDeTerceiro): Planilha => ({
  nome: `extrato-${x.tipo}-${x.periodo.de}-a-${x.periodo.ate}`,
  linhas: movimentoDoExtrato(x).linhas.map(linha => ({
    Data: linha.data,
    Documento: linha.documento,
    Historico: linha.descricao,
    Aumento_R$: centavosParaCsv(linha.aumentoCentavos),
    Reducao_R$: centavosParaCsv(linha.reducaoCentavos),
    Juros_e_multa_R$: centavosParaCsv(linha.encargosCentavos),
    Saldo_R$: centavosParaCsv(linha.saldoCentavos),
  })),
})
